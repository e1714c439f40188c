import { rootState } from '@/state/rootState'
import { serverInUse } from './kassaroServerDetails'
import type { HttpReply, HttpRequest } from './httpMessages'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loggerSvc } from '@/logging/loggerSvc'

declare module '@/state/rootState' {
  interface RootState {
    isKassaroServerAvailable?: boolean
    /** Somebody has waited for the server longer than it takes on a good line. */
    isAnswerLate?: boolean
    /** Set around requests that run in the background: they show no overlay. */
    disableRestApiLoading?: boolean
  }
}

const apis2SkipLoading = ['pingtestApi', 'installUpdate']
const apisList: string[] = []
const underWay = new Set<HttpRequest>()

/** The push channel notices a dead line after half a minute; whoever sells sees it sooner. */
const patience = 3000
let lateness: ReturnType<typeof setTimeout> | undefined

function expectAnswer(): void {
  lateness ??= setTimeout(() => (rootState.isAnswerLate = loadingOverlay.isLate = true), patience)
}

function noteAnswer(): void {
  clearTimeout(lateness)
  lateness = undefined
  rootState.isAnswerLate = false
  if (underWay.size) expectAnswer()
  else loadingOverlay.isLate = false
}

/** Pings of other shops on the network say nothing about the shop in use. */
export function isShopServerCall({ url }: HttpRequest): boolean {
  const selected = serverInUse.details?.kassaroServerUrl
  return !!selected && !!url?.startsWith(`${selected}/`)
}

const isQuiet = ({ url }: HttpRequest): boolean => apis2SkipLoading.some((text) => url?.includes(text))

function noteParallelCalls(config: HttpRequest): void {
  while (apisList.length >= 5) apisList.shift()
  apisList.push(config.url!)
  underWay.add(config)
  expectAnswer()
  if (underWay.size < 2) return
  loggerSvc.error([...apisList])
  loggerSvc.error(`Parallel calls , request count : ${underWay.size} Api: ${config.url}`)
}

/** Sees every request on its way out and every reply on its way back, and changes neither. */
export const timestampMarker = {
  request(config: HttpRequest): void {
    if (!isShopServerCall(config)) return
    noteParallelCalls(config)
    if (!rootState.disableRestApiLoading && !isQuiet(config)) loadingOverlay.showLoading()
  },

  response<T>(reply: HttpReply<T>): HttpReply<T> {
    const isOwn = underWay.delete(reply.config)
    if (isOwn) noteAnswer()
    if (isOwn && !isQuiet(reply.config)) loadingOverlay.endLoading()
    if (isShopServerCall(reply.config)) rootState.isKassaroServerAvailable = true
    return reply
  },

  responseError<T>(reply: HttpReply<T>): HttpReply<T> {
    if (underWay.delete(reply.config)) {
      // Silence is no answer to those that still wait for theirs.
      if (reply.status || !underWay.size) noteAnswer()
      if (!isQuiet(reply.config)) {
        if (reply.status) loadingOverlay.endLoading()
        else loadingOverlay.hideLoading()
      }
    }
    if (isShopServerCall(reply.config) && !reply.isOutlived)
      rootState.isKassaroServerAvailable = reply.status > 0
    return reply
  },
}

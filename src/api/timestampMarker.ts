import { rootState } from '@/state/rootState'
import { serverInUse } from './kassaroServerDetails'
import type { HttpReply, HttpRequest } from './httpMessages'
import { loadingOverlay } from '@/frame/dialogs/loadingOverlay'
import { loggerSvc } from '@/logging/loggerSvc'

declare module '@/state/rootState' {
  interface RootState {
    isKassaroServerAvailable?: boolean
    /** Set around requests that run in the background: they show no overlay. */
    disableRestApiLoading?: boolean
  }
}

const apis2SkipLoading = ['pingtestApi', 'installUpdate']
const apisList: string[] = []
const underWay = new Set<HttpRequest>()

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
    if (underWay.delete(reply.config) && !isQuiet(reply.config)) loadingOverlay.hideLoading()
    if (isShopServerCall(reply.config)) rootState.isKassaroServerAvailable = true
    return reply
  },

  responseError<T>(reply: HttpReply<T>): HttpReply<T> {
    if (underWay.delete(reply.config)) loadingOverlay.hideLoading()
    if (isShopServerCall(reply.config)) rootState.isKassaroServerAvailable = reply.status > 0
    return reply
  },
}

import { rootState } from '@/state/rootState'
import { configDataSvc } from './configDataSvc'
import { request } from './http'
import { inBackground } from './inBackground'

const patience = 3000

/** The device has lost its network, or found one. The shop may be reached all the same, on this very machine. */
async function ask(): Promise<void> {
  const url = configDataSvc.from('EmployeesRestApiCntrlr/getEmployeeIdRestApi')
  if (!url || !rootState.isLoggedIn) return
  // What became of the line is noted with every answer.
  await inBackground(() => request({ method: 'GET', url, timeout: patience })).catch(() => {})
}

const pause = 10_000
let isListening = false

/**
 * A line can fall silent while nobody asks for anything, and the push channel takes most of a minute to notice. Whoever
 * looks at the screen sees by the sign of the connection that this question waits for its answer.
 */
async function listenIn(): Promise<void> {
  const { isLoggedIn, isKassaroServerAvailable, isAnswerLate } = rootState
  if (!isLoggedIn || !isKassaroServerAvailable || isAnswerLate || isListening || document.hidden) return
  isListening = true
  const url = `${configDataSvc.getKassaroServerUrl()}/licence/pingtestApi`
  await request({ method: 'GET', url, isRepeatable: true }).catch(() => {})
  isListening = false
}

export function startLineWatch(): void {
  for (const news of ['online', 'offline']) window.addEventListener(news, () => void ask())
  setInterval(() => void listenIn(), pause)
}

import { oneAtATime } from '@/frame/inTurn'
import { rootState } from '@/state/rootState'
import { configDataSvc } from './configDataSvc'
import { briefly, endWaitingSoon, request } from './http'
import type { HttpRequest } from './httpMessages'

/** True when an answer came. What becomes of the line is noted with every one, and with every one that does not come. */
async function ask(patience?: Pick<HttpRequest, 'timeout' | 'signal'>): Promise<boolean> {
  const serverUrl = configDataSvc.getKassaroServerUrl()
  if (!serverUrl) return false
  const url = `${serverUrl}/licence/pingtestApi`
  const asked = request({ method: 'GET', url, isRepeatable: true, ...patience })
  return asked.then(
    () => true,
    () => false,
  )
}

const patience = 3000
const pause = 10_000
const listenOnce = oneAtATime()

/**
 * A line can fall silent while nobody asks for anything, and the push channel takes most of a minute to notice. Whoever
 * looks at the screen sees by the sign of the connection that this question waits for its answer.
 */
async function listenIn(): Promise<void> {
  const { isLoggedIn, isKassaroServerAvailable, isAnswerLate } = rootState
  if (!isLoggedIn || !isKassaroServerAvailable || isAnswerLate || document.hidden) return
  await listenOnce(() => ask())
}

const pauseOfTrials = 5000

/**
 * An answer that is late may be awaited on a connection that died, as when the device has changed its network. Several
 * are tried at once, because the browser offers other dead ones first.
 */
async function tryAnew(): Promise<void> {
  if (!rootState.isKassaroServerAvailable || !rootState.isAnswerLate) return
  const since = performance.now()
  const trial = async () => {
    if (await ask({ signal: briefly(pauseOfTrials - 1000) })) endWaitingSoon({ since, isGuess: true })
  }
  await Promise.all([trial(), trial(), trial()])
}

export function startLineWatch(): void {
  // The device has lost its network, or found one. The shop may be reached all the same, on this very machine.
  for (const news of ['online', 'offline'])
    window.addEventListener(news, () => void ask({ timeout: patience }))
  setInterval(() => void listenIn(), pause)
  setInterval(() => void tryAnew(), pauseOfTrials)
}

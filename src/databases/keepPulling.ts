import type { LocalCopy } from './localCopy'
import { pull } from './pull'
import { ShopDatabase, type ReplicaSource } from './shopDatabase'
import { takeTurn } from './tabTurn'

const pauseAfterFailure = 2000

/** Ends a pull on purpose. */
const interruption = new Error('Interrupted')

/** Pulls until the end, and begins again after each failure. Of all that do so on a device, one asks the server. */
export async function keepPulling(
  copy: LocalCopy,
  source: ReplicaSource,
  fail: (error: unknown) => void,
  end = new AbortController().signal,
): Promise<void> {
  let round = new AbortController()
  let endTurn = () => {}
  copy.listen((news) => 'isCleared' in news && round.abort(interruption))
  end.addEventListener('abort', () => {
    round.abort(interruption)
    endTurn()
  })
  while (!end.aborted) {
    try {
      endTurn = await takeTurn(`${copy.name}_turn`)
      round = new AbortController()
      if (!end.aborted) await pull(copy, new ShopDatabase(source, round.signal))
    } catch (error) {
      if (error !== interruption) fail(error)
    }
    endTurn()
    await new Promise((resolve) => setTimeout(resolve, pauseAfterFailure))
  }
}

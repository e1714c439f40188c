import type { CommonToolkit } from './commonToolkit'

/** Runs one task after the other, also after one that failed. */
export type Queue = <Result>(task: () => Promise<Result>) => Promise<Result>

export function newQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve()
  return (task) => {
    const result = last.then(task, task)
    last = result
    return result
  }
}

/** For what puts everything away: while its answer is awaited, a second tap is about the same and does nothing. */
export function oneAtATime() {
  let isAwaited = false
  return async (task: () => Promise<unknown>): Promise<void> => {
    if (isAwaited) return
    isAwaited = true
    try {
      await task()
    } finally {
      isAwaited = false
    }
  }
}

/**
 * For requests of which each takes the place of the one before. Taken with a request, it tells afterwards whether that
 * still is the last one.
 */
export function lastOnly(): () => () => boolean {
  let last = 0
  return () => {
    const turn = ++last
    return () => turn === last
  }
}

/**
 * Sends the changes of something that the server holds one after the other, so that two quick scans are never mixed, nor a
 * newer state replaced by a late reply: all screens that show it share the queue. A reply that is a plain text says why the
 * server refused. Resolves with false when nothing was changed, as when something else is held by then (`isSame`).
 */
export function changesInTurn<State extends object>(
  inTurn: Queue,
  scope: Pick<CommonToolkit, 'handleError'>,
  refuse: (reason: string) => unknown,
) {
  async function send(
    request: () => Promise<State | string>,
    take: (state: State) => unknown,
    isSame = () => true,
  ) {
    try {
      if (!isSame()) return false
      const reply = await request()
      // Whoever has logged in meanwhile has a state of their own.
      if (!isSame()) return false
      if (typeof reply === 'string') refuse(reply)
      else take(reply)
      return typeof reply !== 'string'
    } catch (error) {
      scope.handleError(error)
      return false
    }
  }

  return (...change: Parameters<typeof send>) => inTurn(() => send(...change))
}

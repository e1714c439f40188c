import type { CommonToolkit } from './commonControllerValidationSvc'

/**
 * Sends the changes of something that the server holds one after the other, so that two quick scans are never mixed.
 * A reply that is a plain text says why the server refused. Resolves with false when nothing was changed.
 */
export function changesInTurn<State extends object>(
  scope: Pick<CommonToolkit, 'handleError'>,
  refuse: (reason: string) => unknown,
) {
  let last: Promise<unknown> = Promise.resolve()

  async function send(request: () => Promise<State | string>, take: (state: State) => unknown) {
    try {
      const reply = await request()
      if (typeof reply === 'string') refuse(reply)
      else take(reply)
      return typeof reply !== 'string'
    } catch (error) {
      scope.handleError(error)
      return false
    }
  }

  return (request: () => Promise<State | string>, take: (state: State) => unknown): Promise<boolean> => {
    const change = last.then(() => send(request, take))
    last = change
    return change
  }
}

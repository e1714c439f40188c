/**
 * Application events, each with at most one record. The folder that raises an event declares it:
 *
 *   declare module './events' { interface AppEvents { appLogOut: void } }
 */
export interface AppEvents {}

type Handler<E extends keyof AppEvents> = (record: AppEvents[E]) => void

const handlers = new Map<keyof AppEvents, Set<Handler<never>>>()

/** Returns the function that stops listening. */
export function listen<E extends keyof AppEvents>(event: E, handler: Handler<E>): () => void {
  const own = handlers.get(event) ?? new Set()
  handlers.set(event, own.add(handler as Handler<never>))
  return () => own.delete(handler as Handler<never>)
}

/** Runs every listener before it returns. One that fails is reported and does not keep the others from running. */
export function raise<E extends keyof AppEvents>(
  event: E,
  ...[record]: AppEvents[E] extends void ? [] : [AppEvents[E]]
): void {
  for (const handler of [...(handlers.get(event) ?? [])]) {
    try {
      ;(handler as (record: unknown) => void)(record)
    } catch (error) {
      reportError(error)
    }
  }
}

export const forgetListeners = (): void => handlers.clear()

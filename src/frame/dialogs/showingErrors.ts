import type { CommonToolkit } from '../commonToolkit'

/** Actions that hand their failure to the screen: `const orError = showingErrors(() => scope)`. */
export const showingErrors =
  (screen: () => Pick<CommonToolkit, 'handleError'>) =>
  <A extends unknown[]>(action: (...args: A) => Promise<unknown>) =>
  async (...args: A): Promise<void> => {
    try {
      await action(...args)
    } catch (error) {
      screen().handleError(error)
    }
  }

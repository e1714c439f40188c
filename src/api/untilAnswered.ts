import { sameLogin } from '@/state/sameLogin'
import { isUnanswered } from './http'

const pause = 1000

/** Asks until the server answers, as long as the login lasts. */
export async function untilAnswered<Result>(ask: () => Promise<Result>): Promise<Result> {
  const isSameLogin = sameLogin()
  for (;;) {
    try {
      return await ask()
    } catch (error) {
      if (!isUnanswered(error)) throw error
      await new Promise((resolve) => setTimeout(resolve, pause))
      if (!isSameLogin()) throw error
    }
  }
}

import { Refusal } from '../failures'
import type { Handler } from './request'

const answering =
  (replyOf: (message: string) => unknown) =>
  (handler: Handler): Handler =>
  async (request) => {
    try {
      return await handler(request)
    } catch (error) {
      throw error instanceof Refusal ? new Refusal(error.message, 200, replyOf(error.message)) : error
    }
  }

/** For clients that show a refusal only when it comes as a success, as a bare text. */
export const refusingInText = answering((message) => message)

/** For clients that show a refusal only when it comes as a success, in a record. */
export const refusingInRecord = answering((error) => ({ error }))

import { request, type HttpReply } from './http'
import { noteAnswer, withRequestId } from './requestId'

/** A service on the machine that the app runs on, no part of the shop server. */
const orderingService = 'http://127.0.0.1:4080/kassaroRestSvc_retail'

export interface EmailParams {
  /** The order. */
  Content: string
  email: string
  /** Without one the mailbox password that the server keeps counts. */
  email_password: string
  /** The supplier's address. */
  emailid?: string
}

/** The address may hold a password: a failure tells nothing but the status. */
async function send(path: string, operation: string, params: object): Promise<void> {
  const url = `${orderingService}/${path}`
  const ask = (sent: object) => request({ method: 'GET', url, params: sent, withoutCookies: true })
  const order = withRequestId('GET', url, 'form', params) as object
  try {
    noteAnswer(await ask(order), order)
  } catch (reply) {
    noteAnswer(reply as HttpReply, order)
    throw `Error While calling ${operation}(HTTP status${(reply as HttpReply).status})`
  }
}

/** What orders to suppliers need. */
export const placeOrderServerApis = {
  sendEmailApi: (params: EmailParams) =>
    send('PHPMailer/examples/gmail_sample.php', 'sendEmailApiError', params),
  /** For callers to come: a text message; what it is made of is between the caller and that service. */
  sendSmsApi: (params: object) => send('tests_sample.php/SendSMS', 'sendSmsApi', params),
}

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

/** What orders to suppliers need. */
export const placeOrderServerApis = {
  /** The address holds a password: a failure tells nothing but the status. */
  async sendEmailApi(params: EmailParams): Promise<void> {
    const url = `${orderingService}/PHPMailer/examples/gmail_sample.php`
    const send = (sent: object) => request({ method: 'GET', url, params: sent, withoutCookies: true })
    const order = withRequestId(url, 'form', params, send) as object
    try {
      noteAnswer(await send(order), order)
    } catch (reply) {
      noteAnswer(reply as HttpReply, order)
      throw `Error While calling sendEmailApiError(HTTP status${(reply as HttpReply).status})`
    }
  },
}

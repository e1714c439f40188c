import { endpointWithReply, restClient } from './restClient'

export interface EmailRequest {
  /** One address, or several, each followed by ",". */
  email: string
  data: unknown
  subject: string
  /** "reports", or the kind of an invoice ("sales", "takeAway"). */
  type: string
  title?: string
  emailType?: 'Invoice'
  ownerInfo: {
    name: string
    website: string
    fax: string
    location: string
    phone: string
    email: string
    address: string
    /** Of the shop's mailbox, with which the server sends. It travels nowhere else. */
    password: string
  }
  reportParams: { start: unknown; end: unknown; title: unknown }
  /** Where the desktop shell wrote the file; the server reads it from there. */
  invoicePdf?: string
}

export interface SmsRequest {
  /** One number, or several, each followed by ",". */
  To: string
  Msg: string
  Type: 'TRANS'
  type: 'TRANS' | 'payments'
  Multiple?: false
}

const sendEmail = (key: string) =>
  endpointWithReply<EmailRequest, { rejected: string[] }>('PUT', key, { once: 'form' })

/**
 * The shop server sends the shop's mail and SMS. An e-mail went out when `rejected` is empty, an SMS when `msg` is
 * "Success".
 */
export const commonServerApis = restClient('body', {
  sendEmailApi: sendEmail('common/sendEmail'),
  sendReceiptEmailApi: sendEmail('common/sendReceiptEmail'),
  sendSMS: endpointWithReply<SmsRequest, { msg: string }>('PUT', 'common/sendSMS', { once: 'form' }),
})

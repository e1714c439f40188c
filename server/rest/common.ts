/*
 * Puts e-mails and text messages that clients ask for into the shop's outbox. Recipients come as
 * one text separated by commas, are split and checked, and the message is then queued with its
 * content made readable. Refusals on this path are wrapped in the JSON these clients expect.
 */
import Papa from 'papaparse'
import { Refusal } from '../failures'
import { invoiceFile, isAddress, isPhoneNumber, putIntoOutbox } from '../outbox'
import type { Handler, Handlers } from './request'

interface MailRequest {
  email?: string
  data?: unknown
  title?: string
  subject?: string
  ownerInfo?: { name?: string; email?: string; password?: string }
  invoicePdf?: string
}

interface SmsRequest {
  To?: string | number
  Msg?: string
}

/**
 * Blank entries are dropped, so "12, ,34" gives "12" and "34", and a missing value gives an empty
 * list.
 */
const listed = (text: string | number | undefined) =>
  String(text ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)

/** Rows of a report as the file they would travel as, anything else field by field. */
function readable(data: unknown): string {
  // `escapeFormulae` keeps a spreadsheet from running a cell that begins like a formula, such as
  // one starting with "=".
  if (Array.isArray(data)) return Papa.unparse(data, { escapeFormulae: true })
  return Object.entries(data ?? {})
    .map(([name, value]) => `${name}: ${value}`)
    .join('\n')
}

const sendMail: Handler = ({ shop, params }) => {
  const { email, data, title, subject, ownerInfo, invoicePdf } = params as MailRequest
  const addresses = listed(email)
  const to = addresses.filter(isAddress)
  if (!to.length) throw new Refusal('Please give an e-mail address')
  // The entry records only whether a password is at hand, from the request or the registers, and
  // not the password itself.
  putIntoOutbox(shop, {
    kind: 'mail',
    to,
    from: `${ownerInfo?.name ?? ''} <${ownerInfo?.email ?? ''}>`,
    canSignIn: !!(ownerInfo?.password || shop.registers.mailboxPassword),
    subject: subject ?? title,
    text: readable(data),
    attachment: invoicePdf ? invoiceFile(shop.folder, invoicePdf) : undefined,
  })
  // One good address is enough to send: of three with one malformed, two get the mail and the
  // third is reported back.
  return { rejected: addresses.filter((address) => !isAddress(address)) }
}

const sendSms: Handler = ({ shop, params }) => {
  const { To, Msg } = params as SmsRequest
  const to = listed(To)
  // Stricter than for mail: a single bad number refuses the whole message, so nobody gets it.
  if (!to.length || !to.every(isPhoneNumber)) throw new Refusal('Please give a phone number')
  if (!Msg) throw new Refusal('The message is empty')
  putIntoOutbox(shop, { kind: 'sms', to, text: Msg })
  return { msg: 'Success' }
}

/** These clients take the text for the user out of JSON inside the failure's text. */
const withWrappedRefusal =
  (handler: Handler): Handler =>
  (request) => {
    // This catches only what is thrown while the handler runs. Both wrapped handlers are
    // synchronous; the rejection of an asynchronous one would pass by unwrapped.
    try {
      return handler(request)
    } catch (error) {
      // Other errors go on unchanged, and a wrapped refusal keeps its status.
      if (!(error instanceof Refusal)) throw error
      throw new Refusal(JSON.stringify({ error: { message: error.message } }), error.status)
    }
  }

export const common: Handlers = {
  'common/sendEmail': withWrappedRefusal(sendMail),
  'common/sendReceiptEmail': withWrappedRefusal(sendMail),
  'common/sendSMS': withWrappedRefusal(sendSms),
}

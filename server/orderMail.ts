import type { Server } from 'node:http'
import type { Shop } from './data'
import { Refusal } from './failures'
import { createSafeServer, sendJson } from './http'
import { isFromHere } from './thisMachine'
import { isAddress, putIntoOutbox } from './outbox'

/** Where clients send their orders to suppliers: a fixed port and path of the machine that they run on. */
export const orderMailPort = 4080
const path = '/kassaroRestSvc_retail/PHPMailer/examples/gmail_sample.php'

/** The address holds the mailbox's password: it is neither kept nor logged. */
function send(shop: Shop, query: URLSearchParams): void {
  const to = query.get('emailid') ?? ''
  if (!isAddress(to)) throw new Refusal('The supplier has no e-mail address')
  putIntoOutbox(shop, {
    kind: 'mail',
    to: [to],
    from: query.get('email') ?? '',
    canSignIn: !!(query.get('email_password') || shop.registers.mailboxPassword),
    subject: 'Order',
    text: query.get('Content') ?? '',
  })
}

export const createOrderMailServer = (shop: Shop): Server =>
  createSafeServer(
    async (request, response) => {
      if (!isFromHere(request)) throw new Refusal('This page may not send orders', 403)
      const [asked = '', query] = request.url!.split('?')
      if (request.method !== 'GET' || asked !== path) {
        return sendJson(response, request.method === 'OPTIONS' ? 200 : 404, {})
      }
      const params = new URLSearchParams(query)
      const id = params.get('request_id') ?? undefined
      // Nobody logs in here.
      await shop.alone(() => shop.repeats.once('', path, id, () => send(shop, params)))
      sendJson(response, 200, { message: 'Order sent' })
    },
    (response, { status, message }) => sendJson(response, status, { message, error: { message } }),
  )

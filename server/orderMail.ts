import { createServer, type Server } from 'node:http'
import type { Shop } from './data'
import { Refusal } from './failures'
import { allowOrigin, sendJson } from './http'
import { isAddress, putIntoOutbox } from './outbox'

/** Where clients send their orders to suppliers: a fixed port and path of the machine that they run on. */
export const orderMailPort = 4080
const path = '/kassaroRestSvc_retail/PHPMailer/examples/gmail_sample.php'

/** The address holds the mailbox's password: it is neither kept nor logged. */
function send({ folder, registers }: Shop, query: URLSearchParams): void {
  const to = query.get('emailid') ?? ''
  if (!isAddress(to)) throw new Refusal('The supplier has no e-mail address')
  putIntoOutbox(folder, {
    kind: 'mail',
    to: [to],
    from: query.get('email') ?? '',
    canSignIn: !!(query.get('email_password') || registers.mailboxPassword),
    subject: 'Order',
    text: query.get('Content') ?? '',
  })
}

export function createOrderMailServer(shop: Shop): Server {
  return createServer((request, response) => {
    allowOrigin(request, response)
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost')
    if (request.method !== 'GET' || pathname !== path) {
      return sendJson(response, request.method === 'OPTIONS' ? 200 : 404, {})
    }
    try {
      send(shop, searchParams)
      sendJson(response, 200, { message: 'Order sent' })
    } catch (error) {
      const { status, message } = error instanceof Refusal ? error : new Refusal('This was not sent', 500)
      sendJson(response, status, { message, error: { message } })
    }
  })
}

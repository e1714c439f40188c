import type { IncomingMessage, Server } from 'node:http'
import type { Shop } from './data'
import { Refusal } from './failures'
import { createSafeServer, sendJson } from './http'
import { isThisMachine } from './thisMachine'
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

/**
 * The service listens to its own machine alone, but so can any web page that is open there: only the pages of shop
 * servers on this machine may ask, under an address of this machine.
 */
function checkIsFromHere({ headers }: IncomingMessage): void {
  const { origin, host = '', 'sec-fetch-site': site } = headers
  const isForeign = origin
    ? /^(https?:|null)/.test(origin) && !isOfThisMachine(origin)
    : site === 'cross-site'
  if (isForeign || !isOfThisMachine(`http://${host}`)) throw new Refusal('This page may not send orders', 403)
}

const isOfThisMachine = (address: string) => URL.canParse(address) && isThisMachine(new URL(address).hostname)

export const createOrderMailServer = (shop: Shop): Server =>
  createSafeServer(
    async (request, response) => {
      checkIsFromHere(request)
      const [asked = '', query] = request.url!.split('?')
      if (request.method !== 'GET' || asked !== path) {
        return sendJson(response, request.method === 'OPTIONS' ? 200 : 404, {})
      }
      const params = new URLSearchParams(query)
      const id = params.get('request_id') ?? undefined
      // Nobody logs in here.
      await shop.alone(() => shop.repeats.once('', path, id, () => send(shop, params), true))
      sendJson(response, 200, { message: 'Order sent' })
    },
    (response, { status, message }) => sendJson(response, status, { message, error: { message } }),
  )

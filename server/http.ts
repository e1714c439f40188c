import {
  createServer,
  type IncomingMessage,
  type OutgoingHttpHeaders,
  type Server,
  type ServerResponse,
} from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Writable } from 'node:stream'
import { createGzip } from 'node:zlib'
import { Refusal } from './failures'

export async function readText(request: IncomingMessage, largest: number): Promise<string> {
  let text = ''
  for await (const part of request.setEncoding('utf8').iterator({ destroyOnReturn: false })) {
    text += part
    if (text.length > largest) break
  }
  if (text.length > largest) {
    // The connection is kept: what is left of this request must not stand in the way of the next one.
    request.resume()
    throw new Refusal('This is too much for one request', 413)
  }
  return text
}

/** Notes, kits and split bills travel in the address of a GET, where a letter may take nine. */
const maxHeaderSize = 1_000_000

type SendFailure = (response: ServerResponse, refusal: Refusal) => void

/** Whatever is no refusal is logged. */
export function answerFailure(
  { method, url, errored }: IncomingMessage,
  response: ServerResponse,
  error: unknown,
  send: SendFailure,
): void {
  const refusal = error instanceof Refusal ? error : new Refusal('The shop server could not do this', 500)
  // A client that goes away in the middle is no failure.
  if (refusal !== error && !errored) console.error(`${method} ${url?.split('?')[0]} failed:`, error)
  if (response.headersSent) response.destroy()
  else send(response, refusal)
}

/** A server whose every request is answered, whatever goes wrong on the way: none can end the process. */
export const createSafeServer = (
  answer: (request: IncomingMessage, response: ServerResponse) => unknown,
  send: SendFailure,
): Server =>
  createServer({ maxHeaderSize }, async (request, response) => {
    try {
      allowOrigin(request, response)
      await answer(request, response)
    } catch (error) {
      answerFailure(request, response, error, send)
    }
  })

/** The parts of the address's path. */
export function pathOf({ url = '' }: IncomingMessage): string[] {
  try {
    return url.split('?')[0]!.slice(1).split('/').map(decodeURIComponent)
  } catch {
    throw new Refusal('The address could not be read')
  }
}

/** The client may come from a phone's or desktop shell, or from another port: each origin is named back to itself. */
export function allowOrigin(request: IncomingMessage, response: ServerResponse): void {
  const { origin } = request.headers
  if (!origin) return
  response.setHeader('Access-Control-Allow-Origin', origin)
  response.setHeader('Access-Control-Allow-Credentials', 'true')
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, DELETE')
  response.setHeader('Access-Control-Allow-Headers', 'Content-Type, Authorization')
  response.setHeader('Access-Control-Expose-Headers', 'Date')
  response.setHeader('Access-Control-Max-Age', '7200')
  response.setHeader('Vary', 'Origin')
}

/** Half the work of the usual level, for answers that are a tenth longer. */
const packing = 4

/** Where an answer's body is to be written: it travels compressed to whoever can read that. */
export function packedAnswer(response: ServerResponse, headers: OutgoingHttpHeaders, status = 200): Writable {
  if (!/\bgzip\b/.test(String(response.req.headers['accept-encoding'])))
    return response.writeHead(status, headers)
  response.writeHead(status, { ...headers, 'Content-Encoding': 'gzip' })
  const packer = createGzip({ level: packing })
  response.once('close', () => packer.destroy())
  packer.pipe(response)
  return packer
}

/** A shorter answer fits into one packet anyway. */
const worthPacking = 1400

export function sendJson(response: ServerResponse, status: number, value: unknown): void {
  const headers = { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' }
  const text = JSON.stringify(value)
  const isShort = text.length < worthPacking
  const answer = isShort ? response.writeHead(status, headers) : packedAnswer(response, headers, status)
  answer.end(text)
}

/** Resolves with the port; rejects when it cannot be had. Port 0 takes any free one. */
export function listen(server: Server, host: string, port: number): Promise<number> {
  // Longer than the pauses between a till's requests: a connection closed under a request loses it.
  server.keepAliveTimeout = 120_000
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, () => {
      server.off('error', reject)
      resolve((server.address() as AddressInfo).port)
    })
  })
}

export function closeServer(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve())
    server.closeAllConnections()
  })
}

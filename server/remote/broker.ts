import { Aedes } from 'aedes'
import type { IncomingMessage } from 'node:http'
import { createServer } from 'node:https'
import { setTimeout as pause } from 'node:timers/promises'
import { createWebSocketStream, WebSocketServer } from 'ws'
import type { Shop } from '../data'
import { closeServer, listen } from '../http'
import { isFromHere } from '../thisMachine'
import { answerOf, type OwnersCommand } from './answers'
import { certificateIn } from './certificate'
import type { Listeners } from './liveHome'

export interface Broker extends Listeners {
  port: number
  close(): Promise<void>
}

/** Phones ask for the answer only after their command is on its way. */
const timeToSubscribe = 50

/** It leaves the signature of the address unchecked, so only this machine reaches it. */
const host = '127.0.0.1'

/**
 * Stands in for the message broker in the cloud, and for the shop's own connection to it. Opened as a page it leads to the
 * owner's: browsers trust the certificate only after somebody has looked at it.
 */
export async function openBroker(shop: Shop, ownersPage: string, port: number): Promise<Broker> {
  const messages = await Aedes.createBroker()
  const server = createServer(await certificateIn(shop.folder), (_request, response) => {
    response.writeHead(302, { Location: ownersPage }).end()
  })
  const sockets = new WebSocketServer({
    server,
    path: '/mqtt',
    maxPayload: 100_000,
    verifyClient: ({ req }: { req: IncomingMessage }) => isFromHere(req),
  })
  // They repeat what the server says, which is heard where it begins to listen.
  sockets.on('error', () => {})
  sockets.on('connection', (socket, request) => {
    const stream = createWebSocketStream(socket)
    // A phone that goes away in the middle of an answer.
    stream.on('error', () => stream.destroy())
    messages.handle(stream, request)
  })

  function publish(topic: string, payload: string): void {
    const packet = { cmd: 'publish', qos: 0, dup: false, retain: false } as const
    messages.publish({ ...packet, topic: `fromKassaro/${topic}`, payload }, () => {})
  }

  async function answer(text: string): Promise<void> {
    try {
      const command = JSON.parse(text) as OwnersCommand
      const [payload] = await Promise.all([
        shop.beside((now) => answerOf(now, command)),
        pause(timeToSubscribe),
      ])
      if (payload === undefined || messages.closed) return
      publish(`${command.cmd}/${command.path}`, JSON.stringify(payload))
    } catch (error) {
      console.error('An owner was not answered:', error)
    }
  }
  messages.subscribe(
    'toKassaro',
    (packet, done) => {
      void answer(packet.payload.toString())
      done()
    },
    () => {},
  )

  async function close(): Promise<void> {
    await new Promise<void>((resolve) => messages.close(resolve))
    for (const socket of sockets.clients) socket.terminate()
    await closeServer(server)
  }
  try {
    // Another shop of this machine may have the usual port.
    const own = await listen(server, host, port).catch(() => listen(server, host, 0))
    return {
      port: own,
      close,
      areThere: () => messages.connectedClients > 0,
      tell: (topic, figures) => publish(`reports/${topic}`, figures),
    }
  } catch (error) {
    await close()
    throw error
  }
}

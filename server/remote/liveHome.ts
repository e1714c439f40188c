import type { Server } from 'node:http'
import { Server as PushServer } from 'socket.io'
import type { Shop } from '../data'
import { isFromHere } from '../thisMachine'
import { answerOf, type OwnersCommand } from './answers'

const command: OwnersCommand = { cmd: 'reports', path: 'todaysSalesummary', prms: '' }
const figuresOf = async (shop: Shop): Promise<string> =>
  JSON.stringify(await shop.beside((now) => answerOf(now, command)))

/** Who has asked hears of every sale. */
const watchers = 'live home'

/** So long several sales make one message. */
const pause = 1000

/**
 * Answers live homes on a push channel. Clients look for them at one port of each machine, which only the first of its
 * shops can have; a client of another one is sent away there, and asks its own shop.
 */
export function answerLiveHomes(channel: PushServer, shop: Shop): void {
  channel.on('connection', (socket) => {
    socket.on('toKassaro', async (text: unknown) => {
      try {
        if (!isFromHere(socket.request) || JSON.parse(String(text))?.path !== command.path) return
        await socket.join(watchers)
        socket.emit(command.path, await figuresOf(shop))
      } catch (error) {
        console.error('The live home was not answered:', error)
      }
    })
  })
}

/** The day's figures for owners who are in the shop's own network, on the port that clients know. */
export function openLiveHome(server: Server, shop: Shop): PushServer {
  const channel = new PushServer(server, {
    serveClient: false,
    cors: { origin: true, credentials: true },
    allowRequest: (request, answer) => answer(null, isFromHere(request)),
  })
  channel.use(({ handshake }, next) => {
    const { shop: wanted } = handshake.auth as { shop?: unknown }
    const isOther = URL.canParse(String(wanted)) && new URL(String(wanted)).port !== String(shop.port)
    next(isOther ? new Error('another shop') : undefined)
  })
  answerLiveHomes(channel, shop)
  return channel
}

export interface Listeners {
  /** Nobody counts figures that nobody sees. */
  areThere(): boolean
  tell(topic: string, figures: string): void
}

export const liveHomesOf = (channel: PushServer): Listeners => ({
  areThere: () => !!channel.of('/').adapter.rooms.get(watchers)?.size,
  tell: (topic, figures) => void channel.to(watchers).emit(topic, figures),
})

/** Tells the day's figures when they have changed. Returns the function that ends it. */
export function followDay(shop: Shop, listeners: () => Listeners[]): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let told = ''

  async function tell(): Promise<void> {
    timer = undefined
    const present = listeners().filter((one) => one.areThere())
    if (!present.length) return
    const figures = await figuresOf(shop)
    if (figures === told) return
    told = figures
    for (const one of present) one.tell(command.path, figures)
  }
  const note = () => {
    timer ??= setTimeout(
      () => void tell().catch((error: unknown) => console.error('The live homes were not told:', error)),
      pause,
    )
  }
  shop.maindb.events.on('changed', note)
  return () => {
    shop.maindb.events.off('changed', note)
    clearTimeout(timer)
  }
}

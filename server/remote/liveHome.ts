import type { Server } from 'node:http'
import { Server as PushServer } from 'socket.io'
import type { Shop } from '../data'
import { isFromHere } from '../thisMachine'
import { answerOf } from './answers'

/** The day's figures for owners who are in the shop's own network, on the port that clients know. */
export function openLiveHome(server: Server, shop: Shop): PushServer {
  const channel = new PushServer(server, {
    serveClient: false,
    cors: { origin: true, credentials: true },
    allowRequest: (request, answer) => answer(null, isFromHere(request)),
  })
  channel.on('connection', (socket) => {
    socket.on('toKassaro', async (text: unknown) => {
      try {
        const command = JSON.parse(String(text))
        if (command?.path !== 'todaysSalesummary') return
        socket.emit(command.path, JSON.stringify(await shop.beside((now) => answerOf(now, command))))
      } catch (error) {
        console.error('The live home was not answered:', error)
      }
    })
  })
  return channel
}

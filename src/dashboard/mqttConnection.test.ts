/*
 * Tests openMqtt against a bare WebSocket server that sends hand-made bytes, so that pieces,
 * refusals and silence come exactly when a test wants them. A greeting decides how an end is told:
 * before it the promise rejects, after it lost is called.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { WebSocket, WebSocketServer } from 'ws'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { eventually } from '@/testing/localDatabases'
import { openMqtt } from './mqttConnection'

/** A broker that says only what a test lets it say. */
let broker: WebSocketServer
let address: string
beforeEach(async () => {
  vi.stubGlobal('WebSocket', WebSocket)
  broker = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(broker, 'listening')
  address = `ws://127.0.0.1:${(broker.address() as AddressInfo).port}/mqtt`
})
afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  // The server's close does not end its clients, and its callback would wait for them.
  for (const socket of broker.clients) socket.terminate()
  await new Promise((resolve) => broker.close(resolve))
})

/**
 * Type 2 in the upper half of the first byte, two bytes of content, and the code in the second of
 * them: 0 accepts, anything else refuses.
 */
const greeting = (code = 0) => [0x20, 2, 0, code]

it('puts a long answer together from whatever pieces it comes in', async () => {
  // Each sign takes three bytes in UTF-8, so 50,000 of them make 150,000; the topic and its length
  // add five.
  const answer = '₹'.repeat(50_000)
  const bytes = (text: string) => [...new TextEncoder().encode(text)]
  const stream = new Uint8Array([
    ...greeting(),
    // 150,005 bytes: 0x75 + 0x13 * 128 + 0x09 * 16,384
    ...[0x30, 0xf5, 0x93, 0x09, 0, 3, ...bytes(`top${answer}`)],
    ...[0xd0, 0],
    ...[0x30, 6, 0, 3, ...bytes('topx')],
  ])
  broker.on('connection', (socket) =>
    socket.once('message', () => {
      // The cuts at 6 and 7 split the length bytes. The one at 70,001 falls inside a sign: the
      // text begins at 13, and 69,988 is no multiple of 3. Decoding piece by piece would garble
      // it. The last turn sends an empty piece.
      const cuts = [0, 6, 7, 70_001, stream.length]
      for (const [place, cut] of cuts.entries()) socket.send(stream.subarray(cut, cuts[place + 1]))
    }),
  )
  const message = vi.fn()
  await openMqtt(address, 'phone', 3, { message, lost: () => {} })
  await eventually(() => expect(message).toHaveBeenCalledTimes(2))
  expect(message.mock.calls).toEqual([
    ['top', answer],
    ['top', 'x'],
  ])
})

it('gives a connection up that sends lengths which no packet has', async () => {
  // Four length bytes that each announce another are the limit, so the fifth makes the reader
  // refuse.
  broker.on('connection', (socket) =>
    socket.send(new Uint8Array([...greeting(), 0x30, 0xff, 0xff, 0xff, 0xff, 0x0f])),
  )
  const lost = vi.fn()
  await openMqtt(address, 'phone', 3, { message: () => {}, lost })
  await eventually(() => expect(lost).toHaveBeenCalledOnce())
})

it('takes a refusal for what it is', async () => {
  broker.on('connection', (socket) => socket.send(new Uint8Array(greeting(5))))
  const lost = vi.fn()
  await expect(openMqtt(address, 'phone', 3, { message: () => {}, lost })).rejects.toThrow()
  expect(lost).not.toHaveBeenCalled()
})

it('gives a connection up on which no question is heard any more', async () => {
  broker.on('connection', (socket) => socket.send(new Uint8Array(greeting())))
  const lost = vi.fn()
  const connection = await openMqtt(address, 'phone', 3, { message: () => {}, lost })
  // Faked only after the greeting, so that connecting runs in real time and just the wait for an
  // answer is moved by hand.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void connection.subscribe('top')
  vi.advanceTimersByTime(19_000)
  expect(lost).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  expect(lost).toHaveBeenCalledOnce()
})

it('waits for the rest of an answer on a slow line', async () => {
  // The length says 127 + 127 * 128 = 16,383 bytes, but only two of them come.
  broker.on('connection', (socket) => socket.send(new Uint8Array([...greeting(), 0x30, 0xff, 0x7f, 0, 3])))
  const lost = vi.fn()
  const connection = await openMqtt(address, 'phone', 3, { message: () => {}, lost })
  expect(connection.isReceiving()).toBe(true)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  void connection.subscribe('top')
  // The 20 seconds for a question pass, and as a packet is half here, 300 more are granted. The
  // end comes at 320: not yet after 200, but before 400.
  vi.advanceTimersByTime(200_000)
  expect(lost).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200_000)
  expect(lost).toHaveBeenCalledOnce()
})

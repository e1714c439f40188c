/**
 * The part of MQTT 3.1.1 that the dashboard needs, at most once for each message: the packages that speak all of it are a
 * third as large as the whole app, or no longer looked after.
 */
export interface MqttConnection {
  publish(topic: string, text: string): void
  /** Whether the broker lets this client hear the topic. */
  subscribe(topic: string): Promise<boolean>
  /** A part of a message is here, and the rest on its way. */
  isReceiving(): boolean
}

interface Listeners {
  message(topic: string, text: string): void
  /** Once, after the connection stood. Nothing connects again by itself. */
  lost(): void
}

/** The first byte of what is sent; of what arrives, its upper half. */
const sent = { connect: 0x10, publish: 0x30, subscribe: 0x82, ping: 0xc0 }
const received = { greeting: 2, publish: 3, subscribed: 9 }

const cleanSession = 2
const refused = 0x80
/** After so much silence the broker gives the client up. */
const keepAlive = 60
/**
 * A phone that has changed its network may never hear that its connection ended. Silence tells it, sooner after a question
 * than after a ping, which may stand behind a long answer on a slow line.
 */
const secondsOfSilence = { question: 20, ping: 30 }
/** Browsers tell of a large piece only when it is there whole. */
const secondsForPiece = 300

const encoder = new TextEncoder()
const decoder = new TextDecoder()

const number = (value: number) => [value >> 8, value & 255]
const numberAt = ([high = 0, low = 0]: Uint8Array) => high * 256 + low
const text = (value: string) => {
  const bytes = encoder.encode(value)
  return [...number(bytes.length), ...bytes]
}

function packed(type: number, content: number[] = []): Uint8Array<ArrayBuffer> {
  const size: number[] = []
  let rest = content.length
  do {
    const part = rest & 127
    rest >>= 7
    size.push(rest ? part | 128 : part)
  } while (rest)
  return new Uint8Array([type, ...size, ...content])
}

/** A packet's length takes four bytes at most, of seven bits each. */
const longestShift = 21

/** Cuts what arrives into packets: one may come in several messages of the socket, or several in one. */
function packetReader(take: (type: number, content: Uint8Array) => void, refuse: () => void) {
  let waiting = new Uint8Array()
  const read = (data: ArrayBuffer): void => {
    const bytes = new Uint8Array(waiting.length + data.byteLength)
    bytes.set(waiting)
    bytes.set(new Uint8Array(data), waiting.length)
    let place = 0
    for (;;) {
      let size = 0
      let start = place + 1
      let part = 128
      for (let shift = 0; part & 128 && start < bytes.length; shift += 7) {
        if (shift > longestShift) return refuse()
        part = bytes[start++]!
        size += (part & 127) << shift
      }
      if (part & 128 || start + size > bytes.length) break
      take(bytes[place]! >> 4, bytes.subarray(start, start + size))
      place = start + size
    }
    waiting = bytes.slice(place)
  }
  return { read, isReceiving: () => waiting.length > 0 }
}

/** Rejects when the broker refuses, cannot be reached, or has not greeted within that many seconds. */
export function openMqtt(
  address: string,
  clientId: string,
  seconds: number,
  listeners: Listeners,
): Promise<MqttConnection> {
  const socket = new WebSocket(address, 'mqtt')
  socket.binaryType = 'arraybuffer'
  const send = (type: number, content?: number[]) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(packed(type, content))
  }
  const asked = new Map<number, (isAllowed: boolean) => void>()
  let lastNumber = 0

  return new Promise((resolve, reject) => {
    let pulse: ReturnType<typeof setInterval> | undefined
    let silence: ReturnType<typeof setTimeout> | undefined
    const end = () => {
      clearTimeout(patience)
      clearTimeout(silence)
      clearInterval(pulse)
      socket.onclose = socket.onmessage = null
      socket.close()
      if (pulse) listeners.lost()
      else reject(new Error('The broker cannot be reached'))
    }
    const patience = setTimeout(end, seconds * 1000)

    const expectWord = (seconds: number) =>
      (silence ??= setTimeout(() => {
        if (packets.isReceiving()) silence = setTimeout(end, secondsForPiece * 1000)
        else end()
      }, seconds * 1000))

    function beat(): void {
      send(sent.ping)
      expectWord(secondsOfSilence.ping)
    }

    const connection: MqttConnection = {
      publish: (topic, message) => send(sent.publish, [...text(topic), ...encoder.encode(message)]),
      subscribe(topic) {
        lastNumber = (lastNumber % 0xffff) + 1
        send(sent.subscribe, [...number(lastNumber), ...text(topic), 0])
        expectWord(secondsOfSilence.question)
        return new Promise((resolve) => asked.set(lastNumber, resolve))
      },
      isReceiving: () => packets.isReceiving(),
    }

    const packets = packetReader((type, content) => {
      if (type === received.greeting) {
        if (content[1]) return end()
        clearTimeout(patience)
        pulse = setInterval(beat, (keepAlive * 1000) / 2)
        resolve(connection)
      } else if (type === received.publish) {
        const start = 2 + numberAt(content)
        listeners.message(decoder.decode(content.subarray(2, start)), decoder.decode(content.subarray(start)))
      } else if (type === received.subscribed) {
        const id = numberAt(content)
        asked.get(id)?.(content[2] !== refused)
        asked.delete(id)
      }
    }, end)

    socket.onopen = () =>
      send(sent.connect, [...text('MQTT'), ...[4, cleanSession], ...number(keepAlive), ...text(clientId)])
    socket.onmessage = ({ data }) => {
      clearTimeout(silence)
      silence = undefined
      packets.read(data as ArrayBuffer)
    }
    socket.onclose = end
  })
}

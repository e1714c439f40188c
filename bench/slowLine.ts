import { once } from 'node:events'
import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

export interface LineQuality {
  /** Bytes a second, for all connections together; each direction has as many. */
  rate: number
  /** Milliseconds of each way. */
  delay?: number
}

const packet = 1400

/** Connections over one bad line. The browser's own tool for this leaves out what its workers ask for. */
export class SlowLine {
  /** What has come through to the device. */
  received = 0
  private readonly ends = new Set<Socket>()
  private readonly freeAt = { up: 0, down: 0 }

  constructor(private readonly quality: LineQuality) {}

  /** When a packet arrives that is sent now, behind all others. */
  private async carry(direction: 'up' | 'down', size: number): Promise<void> {
    const { rate, delay = 0 } = this.quality
    const start = Math.max(performance.now(), this.freeAt[direction])
    this.freeAt[direction] = start + (size / rate) * 1000
    await new Promise((resolve) => setTimeout(resolve, this.freeAt[direction] + delay - performance.now()))
  }

  private async send(direction: 'up' | 'down', from: Socket, to: Socket): Promise<void> {
    try {
      const underWay: Promise<unknown>[] = []
      for await (const data of from as AsyncIterable<Uint8Array>) {
        for (let start = 0; start < data.length; start += packet) {
          const part = data.subarray(start, start + packet)
          const arrival = this.carry(direction, part.length)
          const before = underWay.at(-1)
          underWay.push(
            arrival.then(async () => {
              await before
              if (to.destroyed) return
              if (direction === 'down') this.received += part.length
              to.write(part)
            }),
          )
          // As much as the line holds.
          if (underWay.length > 20) await underWay.shift()
        }
      }
      await Promise.all(underWay)
      to.end()
    } catch {
      to.destroy()
    }
  }

  private join(device: Socket, server: Socket): void {
    for (const end of [device, server]) {
      this.ends.add(end)
      end.on('error', () => undefined).on('close', () => this.ends.delete(end))
    }
    void this.send('up', device, server)
    void this.send('down', server, device)
  }

  /** Everything that is under way is lost. */
  drop(): void {
    for (const end of this.ends) end.destroy()
  }

  /** The port that leads to this one. */
  async to(port: number): Promise<number> {
    return listen((device) => this.join(device, connect(port, '127.0.0.1')))
  }

  /** A port that leads wherever a browser wants, as its `socks5` proxy. */
  async everywhere(): Promise<number> {
    const take = async (device: Socket) => {
      await once(device, 'readable')
      device.read()
      device.write(new Uint8Array([5, 0]))
      await once(device, 'readable')
      const port = (device.read() as Buffer).subarray(-2).readUInt16BE()
      const server = connect(port, '127.0.0.1')
      device.write(new Uint8Array([5, 0, 0, 1, 0, 0, 0, 0, 0, 0]))
      this.join(device, server)
    }
    // A browser gives up connections that it opened in advance.
    return listen((device) => void take(device.on('error', () => undefined)).catch(() => device.destroy()))
  }
}

async function listen(take: (device: Socket) => void): Promise<number> {
  const server = createServer(take).listen(0, '127.0.0.1')
  server.unref()
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}

import { Refusal } from '../failures'
import type { Ground, Operation } from './storagePart'

const keptFor = 24 * 60 * 60 * 1000
/** Of those that changed an open cart alone, which may not outlive the server's run either. In letters. */
const keptOfCarts = 20_000_000
const longestId = 200

interface Answered {
  time: number
  reply: unknown
}

const prefix = 'reply/'

/**
 * The first reply to each request that carries an id, written together with what the request wrote. Requests run one
 * after the other, so a repetition that comes early waits for it.
 */
export class Repeats {
  /** When each was answered, the oldest first. */
  private readonly times = new Map<string, number>()
  private readonly ofCarts = new Map<string, string>()
  private sizeOfCarts = 0
  /** By the present work. */
  private readonly added = new Map<string, Answered>()
  private isOfCart = false
  private forgotten: string[] = []

  constructor(private readonly storage: Ground) {}

  async load(): Promise<void> {
    const entries = await this.storage.level.iterator({ gte: prefix, lt: `${prefix}\uffff` }).all()
    const times = entries.map(([key, text]): [string, number] => [key, (JSON.parse(text) as Answered).time])
    for (const [key, time] of times.sort(([, one], [, other]) => one - other)) this.times.set(key, time)
  }

  /**
   * Does what is asked, or tells what came of it the first time. A refusal wrote nothing, so it can be tried again.
   * What changed nothing is simply asked for again; only the caller knows whether an open cart was changed.
   */
  async once<Reply>(
    employee: string,
    call: string,
    id: unknown,
    handle: () => Reply,
    changedCart = () => false,
  ): Promise<Awaited<Reply>> {
    if (id === undefined) return await handle()
    if (typeof id !== 'string' || !id || id.length > longestId)
      throw new Refusal('The request has no proper id')
    const key = `${prefix}${JSON.stringify([employee, call, id])}`
    const known = this.ofCarts.get(key) ?? (await this.written(key))
    if (known) return (JSON.parse(known) as Answered).reply as never
    const reply = await handle()
    // Refuses the next time too, and has done by then whatever it does besides.
    if (reply instanceof Refusal) return reply
    this.added.set(key, { time: Date.now(), reply })
    this.isOfCart = changedCart()
    return reply
  }

  private async written(key: string): Promise<string | undefined> {
    const isFresh = (this.times.get(key) ?? 0) > Date.now() - keptFor
    return isFresh ? this.storage.level.get(key) : undefined
  }

  /** The documents are those of another time now. */
  startOver(): void {
    this.storage.checkWritable()
    this.ofCarts.clear()
    this.sizeOfCarts = 0
    this.forgotten = [...this.times.keys()]
  }

  changes(): Operation[] {
    for (const [key, time] of this.times) {
      if (time > Date.now() - keptFor) break
      this.forgotten.push(key)
    }
    return [
      ...this.forgotten.map((key): Operation => [key]),
      ...[...this.added].map(([key, answered]): Operation => [key, JSON.stringify(answered)]),
    ]
  }

  /** They are on the disk when their requests wrote something there. */
  accept(isWritten: boolean): void {
    for (const key of this.forgotten) this.times.delete(key)
    for (const [key, answered] of this.added) {
      if (isWritten) this.times.set(key, answered.time)
      else if (this.isOfCart) this.keepOfCart(key, JSON.stringify(answered))
    }
  }

  private keepOfCart(key: string, text: string): void {
    this.ofCarts.set(key, text)
    this.sizeOfCarts += text.length
    for (const [oldest, { length }] of this.ofCarts) {
      if (this.sizeOfCarts <= keptOfCarts) break
      this.ofCarts.delete(oldest)
      this.sizeOfCarts -= length
    }
  }

  forget(): void {
    this.added.clear()
    this.isOfCart = false
    this.forgotten = []
  }
}

import { Refusal } from './failures'
import type { Operation, Part, Storage } from './storage'

const keptFor = 24 * 60 * 60 * 1000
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
export class Repeats implements Part {
  /** When each was answered, the oldest first. */
  private readonly times = new Map<string, number>()
  private readonly added = new Map<string, Answered>()
  private forgotten: string[] = []

  constructor(private readonly storage: Storage) {}

  async load(): Promise<void> {
    const entries = await this.storage.level.iterator({ gte: prefix, lt: `${prefix}\uffff` }).all()
    const times = entries.map(([key, text]): [string, number] => [key, (JSON.parse(text) as Answered).time])
    for (const [key, time] of times.sort(([, one], [, other]) => one - other)) this.times.set(key, time)
  }

  /** Does what is asked, or tells what came of it the first time. A refusal wrote nothing, so it can be tried again. */
  async once<Reply>(
    employee: string,
    call: string,
    id: unknown,
    handle: () => Reply,
  ): Promise<Awaited<Reply>> {
    if (id === undefined) return await handle()
    if (typeof id !== 'string' || !id || id.length > longestId)
      throw new Refusal('The request has no proper id')
    const key = `${prefix}${JSON.stringify([employee, call, id])}`
    const known = this.times.has(key) && (await this.storage.level.get(key))
    if (known && this.times.get(key)! > Date.now() - keptFor)
      return (JSON.parse(known) as Answered).reply as never
    const reply = await handle()
    // Refuses the next time too, and has done by then whatever it does besides.
    if (reply instanceof Refusal) return reply
    this.added.set(key, { time: Date.now(), reply })
    return reply
  }

  /** The documents are those of another time now. */
  startOver(): void {
    this.storage.checkWritable()
    this.added.clear()
    this.forgotten = [...this.times.keys()]
  }

  changes(): Operation[] {
    if (!this.added.size && !this.forgotten.length) return []
    for (const [key, time] of this.times) {
      if (time > Date.now() - keptFor) break
      this.forgotten.push(key)
    }
    return [
      ...this.forgotten.map((key): Operation => [key]),
      ...[...this.added].map(([key, answered]): Operation => [key, JSON.stringify(answered)]),
    ]
  }

  accept(): void {
    for (const key of this.forgotten) this.times.delete(key)
    for (const [key, { time }] of this.added) {
      this.times.delete(key)
      this.times.set(key, time)
    }
    this.forget()
  }

  forget(): void {
    this.added.clear()
    this.forgotten = []
  }
}

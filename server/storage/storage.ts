import { ClassicLevel } from 'classic-level'
import { Refusal } from '../failures'
import { Registers } from './registers'
import { Repeats } from './repeats'
import type { Ground, Level, Operation, Part } from './storagePart'
import { Store } from './store'

/**
 * All that the shop keeps. Pieces of work run one after the other. What one of them saves, in whatever databases, is
 * written as a whole when it is done and is on the disk before it is answered; when it fails, nothing has changed.
 */
export class Storage implements Ground {
  readonly maindb = new Store(this, 'maindb')
  readonly coredb = new Store(this, 'coredb')
  readonly users = new Store(this, 'users')
  /** Carts that outlive the server's run. No device gets them. */
  readonly carts = new Store(this, 'carts')
  /** What employees write for themselves alone. No device gets it either. */
  readonly notes = new Store(this, 'notes')
  /** Reports that somebody had written down. They can be made anew, so backups go without them. */
  readonly reportFiles = new Store(this, 'reportFiles')
  readonly registers = new Registers(this)
  readonly repeats = new Repeats(this)
  private readonly parts: Part[] = [
    ...[this.maindb, this.coredb, this.users, this.carts, this.notes, this.reportFiles],
    this.registers,
  ]
  private lastWork: Promise<unknown> = Promise.resolve()
  private lastWrite: Promise<unknown> = Promise.resolve()
  private isWorking = false
  private leaving: (() => void)[] = []
  /** At which somebody still reads the shop. */
  private readonly moments = new Set<Promise<unknown>>()
  /** The present work is written in parts: between them there is no whole shop to read. */
  private isInParts = false
  /** The start of the present work is written, its end is not. */
  private isHalfWritten = false
  private failure?: Refusal

  private constructor(readonly level: Level) {}

  static async open(folder: string, createIfMissing = false): Promise<Storage> {
    const level: Level = new ClassicLevel(folder, { createIfMissing })
    await level.open()
    const storage = new Storage(level)
    await Promise.all([...storage.parts, storage.repeats].map((part) => part.load()))
    return storage
  }

  alone = <T>(work: () => T | Promise<T>): Promise<T> => {
    const result = this.lastWork.then(() => this.change(work))
    this.lastWork = result.catch(() => undefined)
    return result
  }

  private async change<T>(work: () => T | Promise<T>): Promise<T> {
    this.isWorking = true
    try {
      const result = await work()
      await this.writeDown()
      this.letGo()
      return result
    } catch (error) {
      if (this.isHalfWritten) this.failure ??= new Refusal(halfDone, 503)
      throw error
    } finally {
      this.isWorking = this.isInParts = false
      this.leaving = []
      for (const part of [...this.parts, this.repeats]) part.forget()
    }
  }

  /**
   * For whatever nobody can take back: paper, messages, the end of a login. It happens when all that the present work
   * saves is written, and never when that fails.
   */
  afterwards = (leave: () => void): void => {
    if (!this.isWorking) throw new Error('Only work that runs alone has something to wait for')
    this.leaving.push(leave)
  }

  private letGo(): void {
    for (const leave of this.leaving) {
      try {
        leave()
      } catch (error) {
        // The work is done all the same: whoever did it again would do it twice.
        console.error('Something did not leave the shop:', error)
      }
    }
  }

  private async writeDown(unfinished?: string): Promise<void> {
    const operations = (await Promise.all(this.parts.map((part) => part.changes()))).flat()
    const isLasting = operations.length > 0 || this.leaving.length > 0
    if (isLasting) operations.push(...this.repeats.changes())
    if (this.isHalfWritten !== !!unfinished) operations.push([unfinishedKey, unfinished])
    await this.write(operations, true)
    this.isHalfWritten = !!unfinished
    for (const part of this.parts) part.accept()
    this.repeats.accept(isLasting)
  }

  /**
   * For changes that are too large to be held in memory: writes what there is so far. Should the run end before all is
   * written, the next one finds what it has to do again. Whoever reads beside it finishes first.
   */
  writeSoFar = async (unfinished: string): Promise<void> => {
    this.isInParts = true
    await Promise.allSettled(this.moments)
    await this.writeDown(unfinished)
  }

  unfinished = (): Promise<string | undefined> => this.level.get(unfinishedKey)

  /**
   * For work that only reads, however long it takes: it has the shop as it stands now, and others get on with theirs
   * meanwhile. It waits for the end of a restore or a reset.
   */
  beside = async <T>(work: (data: ShopMoment) => T): Promise<Awaited<T>> => {
    while (this.isInParts) await this.lastWork
    if (this.isHalfWritten) throw new Refusal(halfDone, 503)
    const moment = this.readNow(work)
    this.moments.add(moment)
    try {
      return await moment
    } finally {
      this.moments.delete(moment)
    }
  }

  private async readNow<T>(work: (data: ShopMoment) => T): Promise<Awaited<T>> {
    const snapshot = this.level.snapshot()
    const ground = { ...readOnly, level: levelAt(this.level, snapshot) }
    try {
      const registers = new Registers(ground)
      await registers.load()
      const { maindb, coredb, users, notes } = this
      return await work({
        maindb: maindb.on(ground),
        coredb: coredb.on(ground),
        users: users.on(ground),
        notes: notes.on(ground),
        registers,
      })
    } finally {
      await snapshot.close()
    }
  }

  get isReadBeside(): boolean {
    return this.moments.size > 0
  }

  checkWritable(): void {
    if (this.failure) throw this.failure
    if (!this.isWorking) refuseChange()
  }

  /**
   * A write that failed leaves a torn end in the file, and the next start would find nothing that came behind it: so
   * it is the last one. Without `sync` it may be lost with the machine's power.
   */
  write(operations: Operation[], sync = false): Promise<void> {
    const written = this.lastWrite.then(async () => {
      if (!operations.length) return
      if (this.failure) throw this.failure
      try {
        const batch = this.level.batch()
        for (const [key, value] of operations) {
          if (value === undefined) batch.del(key)
          else batch.put(key, value)
        }
        await batch.write({ sync })
      } catch (error) {
        console.error('The shop could not be written:', error)
        const reason = (error as Error).message.split(': ').at(-1)
        this.failure = new Refusal(
          `Nothing can be saved until the shop server is started again (${reason})`,
          503,
        )
        throw this.failure
      }
    })
    this.lastWrite = written.catch(() => undefined)
    return written
  }

  async close(): Promise<void> {
    await this.lastWork
    await this.lastWrite
    await this.level.close()
  }
}

const unfinishedKey = 'unfinished'
const halfDone = 'The shop server has to be started again, to finish what it began'

function refuseChange(): never {
  throw new Error('Only work that runs alone can change something')
}
const readOnly = { isReadBeside: false, checkWritable: refuseChange, write: refuseChange }

/** All that is read of a shop's databases, as it stood at the moment of the snapshot. */
const levelAt = (level: Level, snapshot: ReturnType<Level['snapshot']>) =>
  ({
    get: (key: string) => level.get(key, { snapshot }),
    getMany: (keys: string[]) => level.getMany(keys, { snapshot }),
    values: (range: object) => level.values({ ...range, snapshot }),
  }) as Level

/** The shop's databases and registers, for work that runs alone. */
export type ShopData = Pick<
  Storage,
  | 'maindb'
  | 'coredb'
  | 'users'
  | 'carts'
  | 'notes'
  | 'reportFiles'
  | 'registers'
  | 'repeats'
  | 'writeSoFar'
  | 'afterwards'
>

/** What work beside others reads. */
export type ShopMoment = Pick<ShopData, 'maindb' | 'coredb' | 'users' | 'notes' | 'registers'>

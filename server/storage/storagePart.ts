import type { ClassicLevel } from 'classic-level'

export type Level = ClassicLevel<string, string>
/** What stands under a key from now on; without a value nothing does. */
export type Operation = [key: string, value?: string]

export interface Doc {
  _id: string
  _rev?: string
  _deleted?: boolean
}

/** Something whose changes are written with everything else. */
export interface Part {
  load(): Promise<void>
  /** What the present work has changed. */
  changes(): Operation[] | Promise<Operation[]>
  /** The changes are written. */
  accept(): void
  /** Changes that were not accepted never were. */
  forget(): void
}

/** What each part stands on. */
export interface Ground {
  readonly level: Level
  /** Somebody reads the shop as it was before the present work. */
  readonly isReadBeside: boolean
  /** To be asked before anything is changed. */
  checkWritable(): void
  /** Without `sync` it may be lost with the machine's power. */
  write(operations: Operation[], sync?: boolean): Promise<void>
}

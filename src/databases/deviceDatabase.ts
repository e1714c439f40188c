import { deleteDB, openDB, type IDBPDatabase } from 'idb'

/** A database of this device, opened at its first use and again after another tab has deleted it. */
export class DeviceDatabase {
  private opened?: Promise<IDBPDatabase>

  constructor(
    readonly name: string,
    private readonly version: number,
    private readonly upgrade: (database: IDBPDatabase) => void,
    private readonly onLoss = () => {},
  ) {}

  open(): Promise<IDBPDatabase> {
    return (this.opened ??= this.begin())
  }

  private begin(): Promise<IDBPDatabase> {
    const opening = openDB(this.name, this.version, {
      upgrade: this.upgrade,
      // The other tab waits for this one.
      blocking: (_, __, event) => {
        ;(event.target as IDBDatabase).close()
        this.lose()
      },
      terminated: () => this.lose(),
    })
    // While the browser clears its storage none can be opened: the next use tries again.
    opening.catch(() => {
      if (this.opened === opening) this.opened = undefined
    })
    return opening
  }

  private lose(): void {
    this.opened = undefined
    this.onLoss()
  }

  /** For good: from now on every use fails. */
  async close(): Promise<void> {
    ;(await this.open()).close()
  }

  /** The next use begins with an empty one. */
  async clear(): Promise<void> {
    await this.close()
    this.opened = undefined
    await deleteDB(this.name)
  }
}

import type { AppType } from '@/platform/APPCONFIG'
import type { PrintJobs } from '@/receipts/records'
import type { ShopKind } from './appTypes'
import type { PasswordChecks } from './passwordChecks'
import type { Sessions } from './sessions'
import type { Storage, ShopData } from './storage/storage'

/** What the REST modules work with. */
export interface Shop extends ShopData {
  appType: AppType
  kind: ShopKind
  folder: string
  port: number
  databasePort: number
  /** While there is a broker for practice. */
  brokerPort?: number
  sessions: Sessions
  passwordChecks: PasswordChecks
  /** How every request runs: one after the other, and what it saves is written as a whole or not at all. */
  alone: Storage['alone']
  /** How requests run that only read: beside the others, on the shop as it stood when they began. */
  beside<T>(work: (shop: Shop) => T): Promise<Awaited<T>>
  /** Has the clients on the server's own machine print it, afterwards. */
  push<Job extends keyof PrintJobs>(job: Job, paper: PrintJobs[Job]): void
  /** Closes and opens again on the same ports, once the present request is answered. */
  restart(): void
}

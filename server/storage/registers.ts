import { randomBytes, randomInt } from 'node:crypto'
import { hashOf, isSameSecret } from '../secrets'
import type { Ground, Operation, Part } from './storagePart'

interface Content {
  serialNumber: string
  /** The account that devices copy the databases with. It can read and keep checkpoints, nothing else. */
  replication: { user: string; password: string }
  /** Login name to salted hash. */
  credentials: Record<string, { salt: string; hash: string }>
  /** Document type to the last number given, so that none is given twice, not even after a deletion. */
  lastNumbers: Record<string, number>
  mailboxPassword?: string
}

/** What a backup keeps besides the documents: not who the shop is, for its tills know it by that. */
export type Kept = Omit<Content, 'serialNumber' | 'replication'>

const key = 'registers'

/** What the shop must know and no device may copy. */
export class Registers implements Part {
  private written = ''
  private content: Content = {
    serialNumber: 'SN' + randomInt(100_000, 1_000_000),
    replication: { user: 'replica', password: randomBytes(18).toString('base64url') },
    credentials: {},
    lastNumbers: {},
  }

  constructor(private readonly storage: Ground) {}

  async load(): Promise<void> {
    this.written = (await this.storage.level.get(key)) ?? ''
    this.forget()
  }

  changes(): Operation[] {
    const value = JSON.stringify(this.content)
    return value === this.written ? [] : [[key, value]]
  }

  accept(): void {
    this.written = JSON.stringify(this.content)
  }

  forget(): void {
    if (this.written) this.content = JSON.parse(this.written)
  }

  private get changing() {
    this.storage.checkWritable()
    return this.content
  }

  /** Shops of earlier versions kept all this in a file of its own. */
  get isMissing() {
    return !this.written
  }

  takeOver(content: Content): void {
    Object.assign(this.changing, content)
  }

  get serialNumber() {
    return this.content.serialNumber
  }

  get replication() {
    return this.content.replication
  }

  get kept(): Kept {
    const { credentials, lastNumbers, mailboxPassword } = this.content
    return { credentials, lastNumbers, mailboxPassword }
  }

  /** Numbers that have been given since stay given. */
  restore({ credentials, lastNumbers, mailboxPassword }: Kept): void {
    Object.assign(this.changing, { credentials, mailboxPassword })
    this.countUsed(lastNumbers)
  }

  async startOver(passwords: Record<string, string>, lastNumbers: Record<string, number>): Promise<void> {
    Object.assign(this.changing, { credentials: {}, lastNumbers, mailboxPassword: undefined })
    for (const [login, password] of Object.entries(passwords)) await this.setPassword(login, password)
  }

  nextNumber(type: string): number {
    const { lastNumbers } = this.changing
    return (lastNumbers[type] = (lastNumbers[type] ?? 0) + 1)
  }

  countUsed(numbers: Record<string, number>): void {
    const { lastNumbers } = this.changing
    for (const [type, number] of Object.entries(numbers)) {
      lastNumbers[type] = Math.max(lastNumbers[type] ?? 0, number)
    }
  }

  async setPassword(login: string, password: string): Promise<void> {
    const salt = randomBytes(16).toString('hex')
    this.changing.credentials[login] = { salt, hash: await hashOf(password, salt) }
  }

  private credentialsOf(login: string) {
    const { credentials } = this.content
    return Object.hasOwn(credentials, login) ? credentials[login] : undefined
  }

  /** What proves the right password, for as long as it is not changed. */
  async prove(login: string, password: string): Promise<string | undefined> {
    const known = this.credentialsOf(login)
    // An unknown name costs the same time as a wrong password.
    const hash = await hashOf(password, known?.salt ?? '')
    return known && isSameSecret(hash, known.hash) ? hash : undefined
  }

  isProof = (login: string, proof: string | undefined): boolean =>
    !!proof && this.credentialsOf(login)?.hash === proof

  forgetPassword(login: string): void {
    delete this.changing.credentials[login]
  }

  /** Used to send mail in the shop's name. */
  get mailboxPassword() {
    return this.content.mailboxPassword ?? ''
  }

  set mailboxPassword(password: string) {
    this.changing.mailboxPassword = password
  }
}

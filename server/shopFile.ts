import { randomBytes, randomInt } from 'node:crypto'
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { StartFailure } from './failures'
import { hashOf, isSameSecret } from './secrets'

interface Content {
  serialNumber: string
  /** The account that devices copy the databases with. It can read and keep checkpoints, nothing else. */
  replication: { user: string; password: string }
  /** Login name to salted hash. Kept here because the databases are copied to every device. */
  credentials: Record<string, { salt: string; hash: string }>
  /** Document type to the last number given, so that none is given twice, not even after a deletion. */
  lastNumbers: Record<string, number>
}

/** What the shop knows but must not replicate. The file is written last at the first start: with it a shop is whole. */
export class ShopFile {
  private constructor(
    private readonly path: string,
    private content: Content,
  ) {}

  static open(path: string): ShopFile | undefined {
    if (!existsSync(path)) return undefined
    try {
      return new ShopFile(path, JSON.parse(readFileSync(path, 'utf8')))
    } catch {
      throw new StartFailure(`The shop's file ${path} is damaged; start with --fresh to begin again`)
    }
  }

  static create(path: string): ShopFile {
    return new ShopFile(path, {
      serialNumber: 'SN' + randomInt(100_000, 1_000_000),
      replication: { user: 'replica', password: randomBytes(18).toString('base64url') },
      credentials: {},
      lastNumbers: {},
    })
  }

  get serialNumber() {
    return this.content.serialNumber
  }

  get replication() {
    return this.content.replication
  }

  /** What a backup keeps besides the documents. */
  get registers() {
    const { credentials, lastNumbers } = this.content
    return { credentials, lastNumbers }
  }

  restore({ credentials, lastNumbers }: Pick<Content, 'credentials' | 'lastNumbers'>): void {
    this.content.credentials = credentials
    this.countUsed(lastNumbers)
    this.save()
  }

  async startOver(passwords: Record<string, string>, lastNumbers: Record<string, number>): Promise<void> {
    Object.assign(this.content, { credentials: {}, lastNumbers })
    for (const [login, password] of Object.entries(passwords)) await this.setPassword(login, password)
    this.save()
  }

  countUsed(numbers: Record<string, number>): void {
    const { lastNumbers } = this.content
    for (const [type, number] of Object.entries(numbers)) {
      lastNumbers[type] = Math.max(lastNumbers[type] ?? 0, number)
    }
  }

  nextNumber(type: string): number {
    const number = (this.content.lastNumbers[type] ?? 0) + 1
    this.content.lastNumbers[type] = number
    this.save()
    return number
  }

  async setPassword(login: string, password: string): Promise<void> {
    const salt = randomBytes(16).toString('hex')
    this.content.credentials[login] = { salt, hash: await hashOf(password, salt) }
  }

  async isPassword(login: string, password: string): Promise<boolean> {
    const known = Object.hasOwn(this.content.credentials, login) ? this.content.credentials[login] : undefined
    // An unknown name costs the same time as a wrong password.
    const hash = await hashOf(password, known?.salt ?? '')
    return !!known && isSameSecret(hash, known.hash)
  }

  forgetPassword(login: string): void {
    delete this.content.credentials[login]
  }

  save(): void {
    writeFileSync(this.path + '.new', JSON.stringify(this.content), { mode: 0o600 })
    renameSync(this.path + '.new', this.path)
  }
}

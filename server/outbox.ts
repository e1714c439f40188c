import { copyFileSync, existsSync, mkdirSync, realpathSync, statSync, writeFileSync } from 'node:fs'
import { basename, extname, isAbsolute, join, relative, resolve } from 'node:path'
import type { Shop } from './data'
import { Refusal } from './failures'

export interface Message {
  kind: 'mail' | 'sms'
  to: string[]
  from?: string
  /** Whether there is a password to sign in to the sender's mailbox with. */
  canSignIn?: boolean
  subject?: string
  text: string
  /** A file to go with it. */
  attachment?: string
}

export interface Series {
  kind: Message['kind']
  time: number
  name: string
  messages: { to: string; text: string }[]
}

export const isAddress = (text: string) => /^[^\s@<>"]+@[^\s@<>"]+\.[^\s@<>".]+$/.test(text)

export const isPhoneNumber = (text: string) => /^\+?\d{10,15}$/.test(text)

/** Two messages of one millisecond lie beside each other. */
function unusedName(outbox: string, kind: Message['kind']): string {
  const name = `${new Date().toISOString().replaceAll(':', '-')} ${kind}`
  let unused = name
  for (let count = 2; existsSync(join(outbox, `${unused}.txt`)); count++) unused = `${name} ${count}`
  return unused
}

/**
 * The practice server sends nothing: what a shop would have sent lies readable in the data folder's "outbox".
 */
export function putIntoOutbox(
  { folder, afterwards }: Pick<Shop, 'folder' | 'afterwards'>,
  { kind, to, from, canSignIn, subject, text, attachment }: Message,
): void {
  const head = [`To: ${to.join(', ')}`, from && `From: ${from}`, subject && `Subject: ${subject}`]
  if (kind === 'mail') head.push(`Mailbox password: ${canSignIn ? 'known' : 'missing in the store settings'}`)
  afterwards(() => {
    const outbox = join(folder, 'outbox')
    mkdirSync(outbox, { recursive: true })
    const name = unusedName(outbox, kind)
    if (attachment) {
      const copy = `${name} ${basename(attachment)}`
      copyFileSync(attachment, join(outbox, copy))
      head.push(`Attachment: ${copy}`)
    }
    // A line feed in a subject would begin a line of the head that nobody meant.
    const lines = head.flatMap((line) => (line ? line.replace(/[\r\n]+/g, ' ') : []))
    writeFileSync(join(outbox, `${name}.txt`), `${lines.join('\n')}\n\n${text}\n`)
  })
}

/** All that one campaign sends at a time, in one file that is named after the moment for which it was planned. */
export function putSeriesIntoOutbox(
  { folder, afterwards }: Pick<Shop, 'folder' | 'afterwards'>,
  { kind, time, name, messages }: Series,
): void {
  if (!messages.length) return
  afterwards(() => {
    const outbox = join(folder, 'outbox')
    mkdirSync(outbox, { recursive: true })
    const file = `${new Date(time).toISOString().replaceAll(':', '-')} ${kind} ${name}.txt`
    writeFileSync(join(outbox, file), messages.map(({ to, text }) => `To: ${to}\n\n${text}\n`).join('\n'))
  })
}

/** A request can name any file of this machine, and only invoices may leave it. */
export function invoiceFile(folder: string, path: string): string {
  const invoices = join(folder, 'invoices')
  const refusal = new Refusal('Only PDF files of the invoice folder can be mailed')
  if (extname(path).toLowerCase() !== '.pdf') throw refusal
  try {
    // A link in the folder must not lead out of it either.
    const file = realpathSync(resolve(invoices, path))
    const inside = relative(realpathSync(invoices), file)
    if (inside.startsWith('..') || isAbsolute(inside) || !statSync(file).isFile()) throw refusal
    return file
  } catch {
    throw refusal
  }
}

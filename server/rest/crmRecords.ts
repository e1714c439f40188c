import type { SendingStatus } from '@/documents/campaigns'
import type { Repeating } from '../crm/sendWhatIsDue'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'

/** A new record, or the stored one as a client had it. */
export type Sent<T> = Partial<T> & Partial<Doc>

/** What a client may not say of a document. */
export function fieldsOf<T>(sent: Sent<T>): Partial<T> {
  const { _id, _rev, _deleted, deleted, ...fields } = sent as Record<string, unknown>
  return fields as Partial<T>
}

export const isDeletion = ({ deleted, _deleted }: Partial<Doc> & { deleted?: string }) =>
  deleted === '1' || _deleted === true

export async function find<T extends object>(
  { maindb }: Shop,
  type: string,
  { _id = '' }: Partial<Doc>,
): Promise<T & Doc> {
  const known = _id.startsWith(`${type}_`) ? await maindb.get<T & { deleted?: string }>(_id) : undefined
  if (!known || known.deleted === '1') throw new Refusal('This entry is no longer there')
  return known
}

/** Whoever is chosen gets messages, and their records change. */
export function checkCustomers(customers: unknown): void {
  const areNamed = Array.isArray(customers) && customers.every((one) => one?._id?.startsWith?.('customer_'))
  if (!areNamed || !customers.length) throw new Refusal('Please choose the customers')
}

export const newId = ({ registers }: Shop, type: string) => `${type}_${registers.nextNumber(type)}`

/**
 * The state of what is sent again and again. What was due before it was made, or switched on again, is not made up for.
 */
export function switched(
  before: (Repeating & { status: SendingStatus }) | undefined,
  status?: SendingStatus,
): Repeating & { status: SendingStatus } {
  const isOn = status !== 'completed'
  return {
    status: isOn ? 'pending' : 'completed',
    sentUntil: isOn && before?.status === 'pending' ? before.sentUntil : Date.now(),
  }
}

export const saved = { message: 'Saved' }
export const deleted = { message: 'Deleted' }

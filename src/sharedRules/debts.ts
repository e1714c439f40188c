import type { Person } from '@/documents/person'
import type { Payment } from '@/documents/trade'

export const isOnCredit = (payments: readonly Payment[] = [], creditType: string): boolean =>
  payments.some(({ payment_type }) => payment_type === creditType)

/** Nobody else owes what somebody has taken on credit: that payment is cancelled first. */
export const mayBecomeOthers = (
  owner: string,
  next: string,
  payments: readonly Payment[],
  creditType: string,
): boolean => !owner || owner === next || !isOnCredit(payments, creditType)

/** Whoever was deleted buys, delivers and owes nothing new: nobody would find the debt to pay it. */
export const isInRegister = (person?: Person): person is Person =>
  !!person?.person_id && person.deleted !== '1'

import { Refusal } from './failures'

/** The number in any form that requests name a transaction with: 12, "12", "sale_12", "POS 12". */
export function transactionNumber(id: unknown): number {
  const number = Number(/^(?:[A-Za-z]+[_ ])?(\d+)$/.exec(String(id ?? '').trim())?.[1])
  if (!number) throw new Refusal('This transaction is not known')
  return number
}

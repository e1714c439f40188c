import type { Customer } from '@/documents/person'
import type { Shop } from '../data'
import { Refusal } from '../failures'

/** The id of a customer who is in the register, or "" for a walk-in customer. */
export async function buyerNamed({ maindb }: Shop, person_id: unknown): Promise<string> {
  const id = String(person_id ?? '')
  const customer = id ? await maindb.get<Customer>(`customer_${id}`) : undefined
  if (id && (!customer?.person_id || customer.deleted === '1'))
    throw new Refusal('This customer is no longer in the register')
  return id
}

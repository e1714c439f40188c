import type { Customer } from '@/documents/person'
import type { Shop } from '../data'
import { isInRegister } from '@/sharedRules/debts'
import { Refusal } from '../failures'

/** The id of a customer who is in the register, or "" for a walk-in customer. */
export async function buyerNamed({ maindb }: Shop, person_id: unknown): Promise<string> {
  const id = String(person_id ?? '')
  const customer = id ? await maindb.get<Customer>(`customer_${id}`) : undefined
  if (id && !isInRegister(customer)) throw new Refusal('This customer is no longer in the register')
  return id
}

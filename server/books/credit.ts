/*
 * Decides whether somebody may owe an amount: it simply returns if so, and throws a `Refusal` with
 * the reason if not.
 */
import { fullName, type Person } from '@/documents/person'
import { isInRegister } from '@/sharedRules/debts'
import { money } from '@/sharedRules/roundOff'
import { Refusal } from '../failures'

/** Refuses what somebody may not owe; `before` is what the same bill had on credit already. */
export function checkCredit(person: Person | undefined, amount: number, before = 0): void {
  if (money(amount) <= 0) return
  if (!person) throw new Refusal('Credit needs a name: please choose who owes it')
  const name = fullName(person) || person.company_name
  if (!isInRegister(person)) throw new Refusal(`${name} is no longer in the register`)
  if (person.allow_credit !== 'Allow') throw new Refusal(`Credit is not allowed for ${name}`)
  // A missing limit counts as 0, so nothing can be owed.
  const limit = Number(person.credit_limit) || 0
  // With a limit of 1000, a balance of 900 and 200 from `before`, 700 is in use: 300 more passes,
  // 301 does not.
  const balance = money((person.credit_balance || 0) - before)
  if (money(balance + amount) > limit) {
    throw new Refusal(`This is above the credit limit of ${name}: ${balance} of ${limit} is in use`)
  }
}

/*
 * Supplies what is needed to change the head of a stored bill: the employees to choose from, a new
 * employee, and a new customer or supplier. The employee is changed in the header that the caller
 * passes in, and saving that header is left to the caller. Moving a bill saves the balances of the
 * people concerned itself and returns the new person.
 */
import { fullName, type Employee, type Person } from '@/documents/person'
import { isInRegister } from '@/sharedRules/debts'
import { money } from '@/sharedRules/roundOff'
import { checkCredit } from '../books/credit'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { sellerNamed } from './sellers'

/** What can be changed of a stored bill from its reports. */
export interface HeaderEdit {
  invoice_number?: string
  employee_id?: string
  comment?: string
}

export async function employeeChoices({ users }: Shop): Promise<{ emp_id: string; emp_name: string }[]> {
  const employees = await users.all<Employee>('org.couchdb.user:')
  return employees.map((employee) => ({ emp_id: employee.name, emp_name: fullName(employee) }))
}

export async function setEmployee(
  shop: Shop,
  header: { employee_id: string; employee: string },
  employee_id = header.employee_id,
): Promise<void> {
  // An unchanged or omitted id ends here, before the seller is looked up, and leaves the stored
  // name as it was.
  if (employee_id === header.employee_id) return
  const { name, displayName } = await sellerNamed(shop, employee_id)
  Object.assign(header, { employee_id: name, employee: displayName })
}

/** Gives a bill to somebody else, or to nobody: what is open on it goes along, to who may owe it. */
export async function moveBill(
  shop: Shop,
  register: 'customer' | 'supplier',
  { pending_amount: open }: { pending_amount: number },
  mods: number[],
  [from, to]: [string, string],
): Promise<Person | undefined> {
  const { maindb } = shop
  // An empty id stands for nobody and gives undefined. Both people are read before either is
  // saved, so `from` and `to` have to differ.
  const [before, after] = await Promise.all(
    [from, to].map((id) => (id ? maindb.get<Person>(`${register}_${id}`) : undefined)),
  )
  // All checks come before the first save, so a refusal leaves both balances alone. With 40 open,
  // balances of 100 and 10 become 60 and 50; with nothing open, neither person is written.
  if (mods.length) throw new Refusal(`This bill has returns: its ${register} stays`)
  if (to && !isInRegister(after)) throw new Refusal(`This ${register} is no longer in the register`)
  checkCredit(after, open)
  if (open && before) maindb.save({ ...before, credit_balance: money(before.credit_balance - open) })
  if (open && after) maindb.save({ ...after, credit_balance: money(after.credit_balance + open) })
  return after
}

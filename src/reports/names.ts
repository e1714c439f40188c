import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import type { DbSuffix } from '@/databases/documentFeed'
import { pouchQuerySvc, type DocumentMap } from '@/databases/pouchQuerySvc'
import type { Item } from '@/documents/item'
import { fullName, type Employee, type Person } from '@/documents/person'
import { itemDataSvc } from '@/items/itemDataSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import { masterOf } from '@/settings/AppSettingDataSvc'

type Named = { info?: Partial<Item['info']> } & Partial<Person> & Partial<Employee>

/** What old sales name may be deleted by now: its document is still there, but in no list. */
async function gone(
  suffix: DbSuffix,
  prefix: string,
  ids: Iterable<string | number>,
): Promise<DocumentMap<Named>> {
  const wanted = [...ids]
  const db = wanted.length ? kassaroPouchSvc.getThisLocalPouchDB(suffix) : undefined
  return db ? pouchQuerySvc.getBulkData<Named>(prefix, wanted, db) : {}
}

/** "Wholesale Traders", or without a company the person's own name, written together or apart. */
export const personLabel = (person: Partial<Person>, between = ''): string =>
  person.company_name || [person.first_name, person.last_name].filter(Boolean).join(between)

/** The company, and who stands for it. */
export const personName = ({ company_name, ...person }: Partial<Person> = {}): string =>
  [...new Set([company_name, fullName(person)])].filter(Boolean).join(' ')

/** Looks names up for a report: first in the live lists, which hold nearly all. */
export async function itemNames(ids: Iterable<number>) {
  const wanted = [...new Set(ids)]
  const missing = new Set(wanted)
  for (const id of missing) if (itemDataSvc.getItemByItemId(id)) missing.delete(id)
  const deleted = await gone('maindb', 'item_', missing)
  // Plain records: a live one tells its watchers of every read.
  const items = new Map(
    wanted.map((id) => {
      const {
        name,
        hsn = '',
        categoryId = 0,
        category = '',
      } = itemDataSvc.getItemByItemId(id) ?? deleted[id]?.info ?? {}
      return [id, { name, hsn, category: masterOf('category', categoryId)?.name ?? category }]
    }),
  )
  return (id: number) => items.get(id)!
}

export async function customerNames(ids: Iterable<string>) {
  const missing = [...new Set(ids)].filter((id) => id && !customerDataSvc.getCustomerById(id))
  const deleted = await gone('maindb', 'customer_', missing)
  return (id: string): Partial<Person> | undefined => customerDataSvc.getCustomerById(id) ?? deleted[id]
}

export async function supplierNames(ids: Iterable<string>) {
  const missing = [...new Set(ids)].filter((id) => id && !supplierDataSvc.getSupplierById(id))
  const deleted = await gone('maindb', 'supplier_', missing)
  return (id: string): Partial<Person> | undefined => supplierDataSvc.getSupplierById(id) ?? deleted[id]
}

/** The login name where the employee is gone for good. */
export const employeeLabel = (name: string, between = ''): string => {
  const { first_name, last_name } = employeeDataSvc.getEmployeeDetailsByName(name)
  return [first_name, last_name].filter(Boolean).join(between) || name
}

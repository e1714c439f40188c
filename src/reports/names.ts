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
export const personName = (person: Partial<Person> = {}): string =>
  [...new Set([person.company_name, fullName(person)])].filter(Boolean).join(' ')

type ItemNames = Partial<Pick<Item['info'], 'name' | 'hsn' | 'category'>>

/** Looks names up for a report, once for each item: first in the live lists, which hold nearly all. */
export async function itemNames(ids: ReadonlySet<number>): Promise<(id: number) => ItemNames> {
  const items = new Map<number, ItemNames | undefined>()
  for (const id of ids) items.set(id, itemDataSvc.getItemByItemId(id))
  const missing = [...ids].filter((id) => !items.get(id))
  const deleted = await gone('maindb', 'item_', missing)
  for (const id of missing) {
    const { categoryId = 0, ...info } = deleted[id]?.info ?? {}
    items.set(id, { ...info, category: masterOf('category', categoryId)?.name ?? info.category })
  }
  return (id) => items.get(id)!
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

/*
 * Finds the records behind the ids on bills, by register. The lists in memory are asked first, and
 * what they lack is fetched from the local database in a single bulk read. The caller awaits that
 * once and gets a function that answers without waiting.
 */
import { kassaroPouchSvc } from '@/connection/kassaroPouchSvc'
import { pouchQuerySvc } from '@/databases/pouchQuerySvc'
import type { Item } from '@/documents/item'
import { itemDataSvc } from '@/items/itemDataSvc'
import { customerDataSvc } from '@/people/customerDataSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { supplierDataSvc } from '@/people/supplierDataSvc'
import { masterOf } from '@/settings/AppSettingDataSvc'
import type { Known, Register, ReportSource } from '@/sharedRules/reports/bills'

/** The live lists. Employees who are gone keep their login name. */
const listed: Record<Register, (id: never) => Known | undefined> = {
  item: itemDataSvc.getItemByItemId,
  customer: customerDataSvc.getCustomerById,
  supplier: supplierDataSvc.getSupplierById,
  employee: employeeDataSvc.getEmployeeDetailsByName,
}

/**
 * The category's present name goes before the one stored with the item, which serves when the
 * category is not found.
 */
function knownItem({ categoryId, ...info }: Item['info']): Known {
  return { ...info, category: masterOf('category', categoryId)?.name ?? info.category }
}

/** What old sales name may be deleted by now: its document is still there, but in no list. */
export const find: ReportSource['find'] = async (register, ids) => {
  const inList = listed[register] as (id: string | number) => Known | undefined
  // Empty ids are dropped here; if nothing is missing, the database is not touched.
  const missing = [...ids].filter((id) => id && !inList(id))
  const db = missing.length ? kassaroPouchSvc.getThisLocalPouchDB('maindb') : undefined
  const gone = db ? await pouchQuerySvc.getBulkData<Known & Partial<Item>>(`${register}_`, missing, db) : {}
  return (id) => {
    const doc = gone[id]
    // The live record wins over the fetched one. A document with `info` is unpacked like an item,
    // others are handed on whole.
    return inList(id) ?? (doc?.info ? knownItem(doc.info) : doc)
  }
}

const indexes = [
  ['sales_info.customer_id'],
  ['sales_info.sale_time'],
  ['sales_info.pending_amount'],
  ['sales_info.customer_id', 'sales_info.pending_amount'],
  ['sales_info.num'],
  ['receivings_info.pending_amount'],
]
const fieldsInUse = new Set(['_id', ...indexes.flat()])

/**
 * The indexes behind the queries for credit, returns and reports. Made before the first pull they cost it nothing measurable;
 * made afterwards, they lock the database for a minute.
 */
export async function createIndexes(mainDb: PouchDB.Database): Promise<void> {
  const existing = await mainDb.getIndexes()
  for (const { ddoc, name, def } of existing.indexes) {
    const isOutdated = def.fields.some((field) => !fieldsInUse.has(Object.keys(field)[0]!))
    if (ddoc && isOutdated) await mainDb.deleteIndex({ ddoc, name })
  }
  for (const fields of indexes) await mainDb.createIndex({ index: { fields } })
}

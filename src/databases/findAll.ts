/** Without a limit of its own, a selector query ends after 25 documents. */
const everything = 1_000_000_000

export async function findAll<D>(
  db: PouchDB.Database,
  selector: PouchDB.Find.Selector,
  fields: string[] = [],
): Promise<D[]> {
  const { docs } = await db.find({ selector, limit: everything, ...(fields.length && { fields }) })
  return docs as D[]
}

import type { CopiedDocument } from './blocks'

interface Stocked extends CopiedDocument {
  transactions?: unknown
}

const isStock = (id: string): boolean => id.startsWith('inventory_')

export const stockIds = (ids: readonly string[]): string[] => ids.filter(isStock)

/** An item's movements are the larger half of its stock document, and no list shows them: they are kept beside it. */
export function takeApart(docs: readonly CopiedDocument[]): {
  docs: CopiedDocument[]
  movements: CopiedDocument[]
} {
  const movements: CopiedDocument[] = []
  const rest = docs.map((doc: Stocked) => {
    if (!isStock(doc._id)) return doc
    const { transactions, ...stock } = doc
    movements.push({ _id: doc._id, _deleted: doc._deleted, transactions } as CopiedDocument)
    return stock
  })
  return { docs: rest, movements }
}

/** The whole documents again. */
export function putTogether(
  docs: Map<string, CopiedDocument>,
  movements: Map<string, CopiedDocument>,
): Map<string, CopiedDocument> {
  for (const [id, { transactions }] of movements as Map<string, Stocked>) {
    const stock = docs.get(id)
    if (stock && transactions) docs.set(id, { ...stock, transactions } as CopiedDocument)
  }
  return docs
}

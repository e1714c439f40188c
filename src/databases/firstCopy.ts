import { inCopyOrder, type CopiedDocument } from './blocks'
import { isTransaction, type CopyState, type LocalCopy } from './localCopy'
import type { IdRange, ShopDatabase } from './shopDatabase'

const typeRange = (type: string): IdRange => ({ from: type, to: `${type}\uffff` })

const stock = typeRange('inventory_')
const items = typeRange('item_')
/** The half of all documents that comes last; within each, the newest first. */
const trades = ['sale_', 'saleReturn_', 'receiving_', 'receivingReturn_'].map(typeRange)

/** In the order of ids, as the server has it. */
const apart = [stock, items, ...trades].sort((one, other) => (one.from < other.from ? -1 : 1))
const others = [...apart, { from: '\uffff', to: '' }].map(({ from }, index) => ({
  from: apart[index - 1]?.to ?? '',
  to: from,
}))

/** Items come last: each can be sold as soon as it is here. */
const lists = [...others, stock, items]

/** The movements of stock weigh ten times as much as the stock. Without `_rev` a document counts as incomplete. */
const stockFields = ['_id', 'quantity', 'info', 'stock', 'deleted']

const atOnce = 1000

async function* inPieces(parts: AsyncIterable<CopiedDocument[]>): AsyncGenerator<CopiedDocument[]> {
  let piece: CopiedDocument[] = []
  for await (const part of parts) {
    piece.push(...part)
    if (piece.length < atOnce) continue
    yield piece
    piece = []
  }
  if (piece.length) yield piece
}

/** What a till needs. A first copy that was interrupted goes on behind the last document that is here. */
async function copyLists(copy: LocalCopy, shop: ShopDatabase, before: CopyState): Promise<CopyState> {
  let state = before
  const { reached = '' } = before
  const total = await shop.countWithout(trades)
  const tell = () => copy.tell({ progress: { done: Math.min(state.done ?? 0, total), total } })
  tell()
  const start = lists.findIndex(({ from, to }) => from <= reached && reached < to)
  for (const [index, range] of lists.slice(start).entries()) {
    const rest = index ? range : { ...range, from: reached }
    const parts = range === stock ? shop.fieldsIn(rest, stockFields) : shop.documentsIn(rest)
    for await (const docs of inPieces(parts)) {
      state = { ...state, reached: docs.at(-1)!._id, done: (state.done ?? 0) + docs.length }
      await copy.write(docs, state)
      tell()
    }
  }
  state = { device: state.device, since: state.since, isArriving: true, isReadable: true }
  await copy.write([], state)
  copy.tell({ isWhole: false })
  return state
}

/** Of each kind the newest first. */
async function tradeIds(shop: ShopDatabase): Promise<string[]> {
  const kinds: string[][] = []
  for (const range of trades) {
    const ids: string[] = []
    await shop.insist(async () => {
      ids.length = 0
      for await (const docs of shop.fieldsIn(range, ['_id'])) ids.push(...docs.map(({ _id }) => _id))
    })
    kinds.push(inCopyOrder(ids, (id) => id).reverse())
  }
  return kinds.flat()
}

/** Past sales and purchases, then the movements of stock. */
async function missingIds(copy: LocalCopy, shop: ShopDatabase): Promise<string[]> {
  const [ids, held] = await Promise.all([tradeIds(shop), copy.revisions()])
  const incomplete = [...held].flatMap(([id, rev]) => (rev || isTransaction(id) ? [] : [id]))
  return [...ids.filter((id) => !held.has(id)), ...incomplete]
}

/** The lists are in use already: what others change meanwhile comes with each piece. */
async function fillIn(copy: LocalCopy, shop: ShopDatabase, before: CopyState): Promise<CopyState> {
  const missing = await missingIds(copy, shop)
  // Both are asked for at once, and not before the last ones are here: what is written later is never older.
  const fetch = (start: number, since: CopyState['since']) => {
    const ids = missing.slice(start, start + atOnce).map((id) => [id] as const)
    const coming = shop.insist(() => Promise.all([shop.documents(ids), shop.changed(since!, false)]))
    // Awaited only after other work, which may fail first.
    coming.catch(() => undefined)
    return coming
  }
  let state = before
  let coming = fetch(0, state.since)
  for (let start = 0; start < missing.length; start += atOnce) {
    const [docs, { docs: changed, last }] = await coming
    coming = fetch(start + atOnce, last)
    state = { ...state, since: last }
    const newest = new Map([...docs, ...changed].map((doc) => [doc._id, doc]))
    await copy.write([...newest.values()], state)
  }
  state = { device: state.device, since: state.since, isReadable: true }
  await copy.write([], state)
  copy.tell({ isWhole: true })
  return state
}

/** Notes where the server stands: what changes from now on comes as a change. */
export async function beginFirstCopy(copy: LocalCopy, shop: ShopDatabase, device: string) {
  const since = await shop.now()
  await shop.note(since)
  const state: CopyState = { device, since, isArriving: true }
  await copy.write([], state)
  return state
}

/** Goes on wherever it was interrupted. */
export async function finishFirstCopy(copy: LocalCopy, shop: ShopDatabase, state: CopyState) {
  return fillIn(copy, shop, state.isReadable ? state : await copyLists(copy, shop, state))
}

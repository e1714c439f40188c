import { inCopyOrder } from './blocks'
import { beginFirstCopy, finishFirstCopy } from './firstCopy'
import { isTransaction, type CopyState, type LocalCopy } from './localCopy'
import type { ShopDatabase } from './shopDatabase'

type Listed = [id: string, rev: string]

const batchSize = 1000

/** Fetches the next batch while the last one is written. */
async function fetchAll(
  copy: LocalCopy,
  shop: ShopDatabase,
  wanted: Listed[],
  showDone: (count: number) => void = () => {},
): Promise<void> {
  const fetchAt = (start: number) => {
    const docs = shop.insist(() => shop.documents(wanted.slice(start, start + batchSize)))
    // Awaited only after other work, which may fail first.
    docs.catch(() => undefined)
    return docs
  }
  let coming = fetchAt(0)
  for (let start = 0; start < wanted.length; start += batchSize) {
    showDone(start)
    const docs = await coming
    coming = fetchAt(start + batchSize)
    await copy.write(docs)
  }
}

/**
 * Makes the copy equal to the server's database, whatever it held: changes that a server does not know which was set
 * back to an older state, or a part of them after an interruption. Fetches only what differs.
 */
async function catchUp(copy: LocalCopy, shop: ShopDatabase, before: CopyState): Promise<CopyState> {
  const { device, isReadable } = before
  await copy.write([], { device, isReadable })
  if (isReadable) copy.tell({ isWhole: false })
  const since = await shop.now()
  await shop.note(since)
  const revisions = await shop.revisions()
  const held = await copy.revisions()
  const gone = [...held.keys()].filter((id) => !revisions.has(id))
  await copy.write(gone.map((_id) => ({ _id, _deleted: true })))
  const wanted = [...revisions].filter(([id, rev]) => held.get(id) !== rev)

  const lists = inCopyOrder(
    wanted.filter(([id]) => !isTransaction(id)),
    ([id]) => id,
  )
  const total = lists.length
  await fetchAll(copy, shop, lists, (done) => isReadable || copy.tell({ progress: { done, total } }))
  await copy.write([], { device, isReadable: true })
  copy.tell({ isWhole: false })
  // Listed in the order of their last change: people ask for the newest first.
  await fetchAll(copy, shop, wanted.filter(([id]) => isTransaction(id)).reverse())
  const state = { device, isReadable: true, since }
  await copy.write([], state)
  copy.tell({ isWhole: true })
  return state
}

/** A server that cannot list its documents answers that it cannot. */
const isRefusal = (error: unknown): boolean => {
  const { status = 0 } = error as { status?: number }
  return [400, 403, 404, 405, 501].includes(status)
}

/** Keeps the copy in step with the server. Ends with a failure, after which it can begin again. */
export async function pull(copy: LocalCopy, shop: ShopDatabase): Promise<never> {
  let state = await copy.state()
  const places = await shop.noted(state.device)
  if (state.isNew) state = await beginFirstCopy(copy, shop, state.device)
  else if (state.since === undefined || !places.includes(state.since))
    state = await catchUp(copy, shop, state)
  if (state.isArriving)
    state = await finishFirstCopy(copy, shop, state).catch((error) => {
      if (isRefusal(error)) return catchUp(copy, shop, state)
      throw error
    })
  for (;;) {
    const { docs, last } = await shop.changed(state.since!, true)
    state = { ...state, since: last }
    await copy.write(docs, state)
  }
}

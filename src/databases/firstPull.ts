type Sequence = string | number

interface PullState {
  _id: string
  _rev?: string
  since: Sequence
  mark?: string
  isComplete?: boolean
}

const stateId = '_local/firstPull'
const batchSize = 1000

const readState = (local: PouchDB.Database): Promise<PullState> =>
  local.get<PullState>(stateId).catch(() => ({ _id: stateId, since: 0 }))

/** A mark in the server's database tells that it is still the one whose changes were counted. */
async function checkSource(remote: PouchDB.Database, state: PullState): Promise<void> {
  if (state.mark && (await remote.get(state.mark).catch(() => undefined))) return
  state.since = 0
  state.mark = `_local/firstPull-${Math.random().toString(36).slice(2)}`
  await remote.put({ _id: state.mark })
}

async function write(local: PouchDB.Database, state: PullState): Promise<void> {
  state._rev = (await local.put(state)).rev
}

/** The next documents with their revisions, as replication would fetch them. */
async function fetchBatch(remote: PouchDB.Database, since: Sequence) {
  const size = { limit: batchSize, batch_size: batchSize }
  const changes = await remote.changes({ ...size, since, style: 'all_docs', return_docs: true })
  const wanted = changes.results.flatMap(({ id, changes }) => changes.map(({ rev }) => ({ id, rev })))
  if (!wanted.length) return { docs: [], last: since }
  const { results } = await remote.bulkGet({ docs: wanted, revs: true })
  const docs = results.flatMap((result) => result.docs.flatMap((found) => ('ok' in found ? [found.ok] : [])))
  return { docs, last: changes.last_seq }
}

async function store(local: PouchDB.Database, docs: object[]): Promise<void> {
  const failures = await local.bulkDocs(docs, { new_edits: false })
  if (failures.length) throw failures[0]
}

export const isFilled = async (local: PouchDB.Database): Promise<boolean> =>
  !!(await readState(local)).isComplete

/**
 * Fills a new replica in little more than half the time of a replication, which asks for each document whether it
 * is here and waits for the server before each write. Goes on where an earlier attempt was interrupted.
 */
export async function pullAll(
  local: PouchDB.Database,
  remote: PouchDB.Database,
  showProgress: (progress: { done: number; total: number }) => void,
): Promise<void> {
  const state = await readState(local)
  await checkSource(remote, state)
  const [here, there] = await Promise.all([local.info(), remote.info()])
  let done = here.doc_count
  let batch = await fetchBatch(remote, state.since)
  while (batch.last !== state.since) {
    showProgress({ done, total: there.doc_count })
    const [next] = await Promise.all([fetchBatch(remote, batch.last), store(local, batch.docs)])
    done += batch.docs.length
    state.since = batch.last
    await write(local, state)
    batch = next
  }
  // Leaves the checkpoint from which the live replication goes on.
  await local.replicate.from(remote, { since: state.since, batch_size: batchSize })
  await write(local, { ...state, isComplete: true })
}

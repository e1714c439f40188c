import type { HttpReply } from '@/api/http'
import { PouchDbItem, type CollectionItem } from '@/databases/liveCollection'
import type { SendingStatus } from '@/documents/campaigns'
import type { StoredDocument } from '@/documents/storedDocument'
import { rootState, type RootState } from '@/state/rootState'
import { go } from '@/frame/navigation/navigation'
import { install } from '@/state/scope'
import { saveRecord } from './saveRecord'

type Switched = StoredDocument & { status: SendingStatus }

const pageSize = 30

/** A list of what repeats, each of which can be switched off and on again. */
export function installSwitches<S extends RootState, R extends Switched>(
  screen: S,
  records: () => CollectionItem<R>[],
  save: (record: R) => Promise<HttpReply>,
) {
  rootState.goBack = () => go('app.promo')
  const scope = install(screen, {
    maxLoad: pageSize,
    get records(): CollectionItem<R>[] {
      return records()
    },
    loadMore(): void {
      scope.maxLoad += pageSize
    },

    /** Shown at once, and taken back when the server did not take it. */
    async changeStatus(record: CollectionItem<R>): Promise<void> {
      const list = records()
      const status: SendingStatus = record.status === 'pending' ? 'completed' : 'pending'
      const switched = PouchDbItem<R>({ ...record, status }, record.$index)
      list[record.$index] = switched
      if (await saveRecord(save, switched)) return
      // Unless the server's own version has come meanwhile.
      if (list[switched.$index] === switched) list[switched.$index] = PouchDbItem<R>(record, switched.$index)
    },
  })
  return scope
}

import { markRaw, onScopeDispose } from 'vue'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { remoteLists, type RemoteRow } from './remoteLists'
import { shopQuestion } from './shopQuestion'

export type IotListScope = ReturnType<typeof iotListCntrlr>

interface ListedRecord extends RemoteRow {
  record: object
}

/** Found by anything that the shop sent of it. */
export const textOfRow = ({ record }: ListedRecord): string => searchTextOf(record)

/** Customers, employees, loyalty cards, item kits, items and suppliers, as the shop has them now. */
export function iotListCntrlr(screen: RootState) {
  const list = remoteLists[rootState.currentState!]!
  const question = shopQuestion<object[]>((answer) => {
    const rows = answer.map((record) => ({ ...list.row(record), record }))
    // Plain records: watched ones are slow to search, and these never change.
    scope.rows = markRaw(rows.filter(({ name }) => name))
  })
  onScopeDispose(question.stop)

  const scope = install(screen, {
    list,
    question,
    search: '',
    /** None before the shop has answered. */
    rows: undefined as ListedRecord[] | undefined,
  })
  question.ask({ cmd: 'get', path: list.path, prms: '' })
  return scope
}

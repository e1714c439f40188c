import { onScopeDispose, shallowRef } from 'vue'
import { searchTextOf } from '@/frame/searchFilter'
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
  const rows = shallowRef<ListedRecord[]>()
  const question = shopQuestion<object[]>((answer) => {
    rows.value = answer.map((record) => ({ ...list.row(record), record })).filter(({ name }) => name)
  })
  onScopeDispose(question.stop)
  question.ask({ cmd: 'get', path: list.path, prms: '' })

  return install(screen, {
    list,
    question,
    search: '',
    /** None before the shop has answered. */
    get rows() {
      return rows.value
    },
  })
}

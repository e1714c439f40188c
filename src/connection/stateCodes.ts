import { shallowReactive } from 'vue'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'

export interface StateRecord {
  state_name: string
  [field: string]: unknown
}

const stateList = shallowReactive<StateRecord[]>([])
const statesByCode = shallowReactive<Record<string, StateRecord>>({})

/** Callers keep the list and the map, so both are filled in place. */
function setStates(states: Record<string, StateRecord>): void {
  for (const code of Object.keys(statesByCode)) delete statesByCode[code]
  Object.assign(statesByCode, states)
  const codes = Object.keys(states).sort((a, b) => Number(a) - Number(b))
  stateList.splice(0, stateList.length, ...codes.map((code) => states[code]!))
}

/** The states of the country with their GST codes. */
export const stateCodes = {
  getStateList: (): StateRecord[] => stateList,
  getStateListObj: (): Record<string, StateRecord> => statesByCode,
}

export function startStateCodes(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents({
    dbSufix: 'coredb',
    doc_ids: ['stateCodes'],
    handlePouchChangesEvent({ doc }) {
      const states = Object.entries(doc).filter(([code]) => /^\d+$/.test(code))
      setStates(Object.fromEntries(states) as unknown as Record<string, StateRecord>)
    },
    forgetDocuments: () => setStates({}),
  })
}

import { kassaroPouchSvc } from './kassaroPouchSvc'
import { loggerSvc } from '@/logging/loggerSvc'

const unknownState =
  'Invalid GSTIN : GSTIN should start with state code. for eg, state code of Karnataka is 29'

/** India's goods and services tax: numbers of businesses and the states behind them. */
export const gstUtils = {
  /** What the number tells, or the text that says what is wrong with it. */
  validateGSTIN(gstin: string): { state: string; pan: string } | string {
    if (gstin.length !== 15) return 'GSTIN should be exactly 15 letters'
    if (gstin[13] !== 'Z') return '14th letter should be Z (Uppercase)'
    const stateCode = parseInt(gstin.slice(0, 2), 10)
    if (Number.isNaN(stateCode)) return 'State Code Should be a Number'
    const state = kassaroPouchSvc.getStateListObj()[stateCode]
    if (state) return { state: state.state_name, pan: gstin.slice(2, 12) }
    loggerSvc.error(unknownState)
    return unknownState
  },

  /** Fills in place once the shop's data has arrived. */
  getStateList: () => kassaroPouchSvc.getStateList(),

  /** For callers to come: document id → HSN code; shops have no list of these codes yet. */
  getHSN: async (): Promise<Record<string, string>> => ({}),
}

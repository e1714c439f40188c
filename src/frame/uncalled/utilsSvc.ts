import { rootState } from '@/state/rootState'
import { roundOff, type RoundOffMethod } from '@/sharedRules/roundOff'
import { loadingOverlay } from '../dialogs/loadingOverlay'
import { typeEnd, utilsSvc as called } from '../utilsSvc'
import { moneyText } from '../writing/moneyText'

/** The whole service, with what nobody calls yet. */
export const utilsSvc = {
  ...called,

  /** An amount that is a text. */
  to_currency: (text: string): string => moneyText(parseFloat(text)),

  /** Rounds as the shop does, or by a method of one's own. */
  numberRoundOffFormat(value: number | string | null | undefined, method?: RoundOffMethod | string): number {
    const amount = typeof value === 'string' ? parseFloat(value.replace(',', '')) : (value ?? NaN)
    return roundOff(amount, method, rootState.mergedConfigurationsData?.numberFormat?.decimalDigits)
  },

  /** With y for the year, M month, d day, H hour of 24, h of 12, m minutes, s seconds, a am or pm. */
  getDateTimeFormat(): string {
    const { dateformat, timeformat } = rootState.mergedConfigurationsData?.dateTime ?? {}
    if (!dateformat) return 'yyyy-MM-dd HH:mm:ss'
    return `${dateformat.replace(/Y/g, 'y').replace(/D/g, 'd')} ${timeformat}`
  },

  /** "4" of "category_4". */
  getId: (id: string): string | number => (typeEnd(id) ? id.slice(typeEnd(id) + 1) : 0),

  /** Takes an element off a list. */
  pop1<T>(list: T[], element: T): void {
    const position = list.indexOf(element)
    if (position >= 0) list.splice(position, 1)
  },

  /** Adds an element that a list does not have. */
  push1<T>(list: T[], element: T): void {
    if (!list.includes(element)) list.push(element)
  },

  /** Values of inherited keys too. */
  convertObjectToArray<T>(record: Record<string, T> | undefined): T[] {
    const values: T[] = []
    for (const key in record) values.push(record[key]!)
    return values
  },

  /** The overlay, for whoever holds only this service. */
  showLoading: (): void => loadingOverlay.showLoading(),
  /** Takes it away. */
  hideLoading: (): void => loadingOverlay.hideLoading(),
}

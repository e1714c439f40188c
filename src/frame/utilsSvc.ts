import { rootState } from '@/state/rootState'
import { loadingOverlay } from './dialogs/loadingOverlay'
import { moneyText } from './writing/moneyText'
import { roundOff, type RoundOffMethod } from '@/sharedRules/roundOff'

/** The position that parts type and key; design documents, which begin with "_", have neither. */
const typeEnd = (id: string) => Math.max(id.indexOf('_'), 0)

function clone<T>(value: T): T
function clone(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => clone(entry))
  if (value instanceof Date) return new Date(value)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, clone(entry)]))
}

/** Money, numbers, document ids and copies, by the settings in force. */
export const utilsSvc = {
  /** For callers to come: an amount that is a text. */
  to_currency: (text: string): string => moneyText(parseFloat(text)),
  to_currency2: (value: number): string => moneyText(value),

  /** For callers to come: rounds as the shop does, or by a method of one's own. */
  numberRoundOffFormat(value: number | string | null | undefined, method?: RoundOffMethod | string): number {
    const amount = typeof value === 'string' ? parseFloat(value.replace(',', '')) : (value ?? NaN)
    return roundOff(amount, method, rootState.mergedConfigurationsData?.numberFormat?.decimalDigits)
  },

  /** For callers to come: y year, M month, d day, H hour of 24, h of 12, m minutes, s seconds, a am or pm. */
  getDateTimeFormat(): string {
    const { dateformat, timeformat } = rootState.mergedConfigurationsData?.dateTime ?? {}
    if (!dateformat) return 'yyyy-MM-dd HH:mm:ss'
    return `${dateformat.replace(/Y/g, 'y').replace(/D/g, 'd')} ${timeformat}`
  },

  /** "category" of "category_4". */
  getConfigType: (id: string): string => id.slice(0, typeEnd(id)),

  /** For callers to come: "4" of "category_4". */
  getId: (id: string): string | number => (typeEnd(id) ? id.slice(typeEnd(id) + 1) : 0),

  /** For callers to come: takes an element off a list. */
  pop1<T>(list: T[], element: T): void {
    const position = list.indexOf(element)
    if (position >= 0) list.splice(position, 1)
  },

  /** For callers to come: adds an element that a list does not have. */
  push1<T>(list: T[], element: T): void {
    if (!list.includes(element)) list.push(element)
  },

  /** For callers to come: values of inherited keys too. */
  convertObjectToArray<T>(record: Record<string, T> | undefined): T[] {
    const values: T[] = []
    for (const key in record) values.push(record[key]!)
    return values
  },

  /** Deep, so that a change of the copy never reaches the document that a live collection holds. */
  clone,

  /** For callers to come: the overlay, for whoever holds only this service. */
  showLoading: (): void => loadingOverlay.showLoading(),
  /** For callers to come: takes it away. */
  hideLoading: (): void => loadingOverlay.hideLoading(),
}

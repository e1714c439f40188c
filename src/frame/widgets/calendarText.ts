import { shopClockText, type DateValue } from '../writing/shopDates'
import { momentInShop } from '../writing/shopZone'

const formats = { date: 'YYYY-MM-DD', 'datetime-local': 'YYYY-MM-DDTHH:mm' }

/** A moment as date inputs want it, in the shop's own time; stored records hold it as ISO text. */
export const calendarText = (moment: unknown, type: keyof typeof formats): string =>
  shopClockText(moment as DateValue, formats[type])

/** Browsers take years of six digits otherwise, which are no dates. */
export const lastMoments = { date: '9999-12-31', 'datetime-local': '9999-12-31T23:59' }

/** What was entered in such an input: a day is its first moment in the shop. Undefined while it is empty, or no date. */
export function calendarValue(text: string): Date | undefined {
  const entered = new Date(text.includes('T') ? text : `${text}T00:00`)
  return Number.isNaN(entered.getTime()) ? undefined : momentInShop(entered)
}

import { shopClockText, type DateValue } from '../writing/shopDates'
import { momentInShop } from '../writing/shopZone'

const formats = { date: 'YYYY-MM-DD', 'datetime-local': 'YYYY-MM-DDTHH:mm' }

/** A moment as date inputs want it, in the shop's own time; stored records hold it as ISO text. */
export const calendarText = (moment: unknown, type: keyof typeof formats): string =>
  shopClockText(moment as DateValue, formats[type])

/** What was entered in such an input: a day is its first moment in the shop. Undefined while it is empty. */
export const calendarValue = (text: string): Date | undefined =>
  text ? momentInShop(new Date(text.includes('T') ? text : `${text}T00:00`)) : undefined

import dayjs from 'dayjs'
import { asInShop, momentInShop } from '../shopZone'

const formats = { date: 'YYYY-MM-DD', 'datetime-local': 'YYYY-MM-DDTHH:mm' }

/** A moment as date inputs want it, in the shop's own time; stored records hold it as ISO text. */
export function calendarText(moment: unknown, type: keyof typeof formats): string {
  const date = dayjs(moment as Date | string | undefined)
  if (!moment || !date.isValid()) return ''
  return dayjs(type === 'date' ? date : asInShop(date.valueOf())).format(formats[type])
}

/** What was entered in such an input; undefined while it is empty. */
export function calendarValue(text: string, type: keyof typeof formats): Date | undefined {
  if (!text) return undefined
  return type === 'date' ? new Date(`${text}T00:00`) : momentInShop(new Date(text))
}

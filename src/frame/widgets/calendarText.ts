import dayjs from 'dayjs'

const formats = { date: 'YYYY-MM-DD', 'datetime-local': 'YYYY-MM-DDTHH:mm' }

/** A moment as date inputs want it, in the shop's own time; stored records hold it as ISO text. */
export function calendarText(moment: unknown, type: keyof typeof formats): string {
  const date = dayjs(moment as Date | string | undefined)
  return moment && date.isValid() ? date.format(formats[type]) : ''
}

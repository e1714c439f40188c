import { shopClockText } from '@/frame/writing/shopDates'

/** "09:30, 17:00" */
export const timesOfDay = (times?: string[]): string | undefined =>
  times?.map((time) => shopClockText(time, 'HH:mm')).join(', ')

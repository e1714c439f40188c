import dayjs from 'dayjs'

/** "09:30, 17:00" */
export const timesOfDay = (times?: string[]): string | undefined =>
  times?.map((time) => dayjs(time).format('HH:mm')).join(', ')

import dayjs from 'dayjs'

/** By their stored number. */
export const difficultyLevels = ['Easy', 'Medium', 'Hard']

/** A duration is stored as that time of a day: "00:45". */
export const timeText = (stored: string | null): string => (stored ? dayjs(stored).format('HH:mm') : '')

export const timeOfText = (text: string): string | null =>
  text ? dayjs(`1970-01-01T${text}`).toISOString() : null

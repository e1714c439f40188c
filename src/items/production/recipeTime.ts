import { shopClockText } from '@/frame/writing/shopDates'
import { momentInShop } from '@/frame/writing/shopZone'

/** By their stored number. */
export const difficultyLevels = ['Easy', 'Medium', 'Hard']

/** A duration is stored as that time of a day: "00:45". */
export const preparationText = (stored: string | null): string => shopClockText(stored, 'HH:mm')

export const timeOfText = (text: string): string | null =>
  text ? momentInShop(new Date(`1970-01-01T${text}`)).toISOString() : null

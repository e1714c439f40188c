import { shopClock } from '@/api/shopClock'
import { asInShop } from '@/frame/shopZone'

/** The calendar's dates show what the clock in the salon shows, whatever the zone of this device. */
export const salonNow = (): Date => asInShop(shopClock.now())

const hasZone = /(Z|[+-]\d\d:?\d\d)$/

/** Of a stored time; one without a zone is what the salon's clock shows. */
export const salonTime = (stored: string): Date => {
  const time = new Date(stored)
  return hasZone.test(stored) ? asInShop(time.getTime()) : time
}

import { onShopClock } from '@/frame/writing/shopDates'

/** The calendar's dates show what the clock in the salon shows, whatever the zone of this device. */
export const salonTime = (stored: string): Date => onShopClock(stored)?.toDate() ?? new Date(NaN)

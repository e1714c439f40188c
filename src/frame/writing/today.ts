import { ref } from 'vue'
import { shopClock } from './shopClock'
import { getStartOfDayDateFormat } from './shopDates'

const day = ref(0)
const betweenLooks = 60_000

/** The first moment of the shop's day. What is computed with it follows the day, also on a screen left open over night. */
export function startOfToday(): number {
  void day.value
  return getStartOfDayDateFormat(shopClock.now())!
}

export function startDays(): void {
  const look = () => (day.value = startOfToday())
  look()
  setInterval(look, betweenLooks)
}

import dayjs from 'dayjs'
import { momentOfShop } from '@/frame/shopDates'
import { rootState } from '@/state/rootState'

const pattern = 'YYYY-MM-DD HH:mm:ss'

/** Guests come by the shop's clock. A date field knows only the device's, so it holds what the shop's clock shows. */
export const shopNow = (): Date =>
  dayjs(dayjs().tz(rootState.mergedConfigurationsData?.dateTime.timezone).format(pattern)).toDate()

/** The moment that somebody entered in a date field. */
export const entered = (field: Date | undefined): Date | undefined =>
  field && new Date(momentOfShop(dayjs(field).format(pattern)))

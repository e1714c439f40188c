/*
 * Lists the numbers of the newest do-not-disturb record, each with the first name of a matching
 * customer. The list is worked out from campaignSvc and the customers when it is read, and holds
 * every number; `maxDNDLoad` is a separate count that loadMore raises by 30.
 */
import { withoutCountryCode, type DoNotDisturb } from '@/documents/campaigns'
import { go } from '@/frame/navigation/navigation'
import { customerDataSvc } from '@/people/customerDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { campaignSvc } from './campaignSvc'

export type AllDNDScope = ReturnType<typeof allDNDCntrlr>

const pageSize = 30

/** Of several from the same moment, the first. */
const newest = (records: readonly DoNotDisturb[]): DoNotDisturb | undefined =>
  records.toSorted((one, other) => (other.lastUpdated ?? 0) - (one.lastUpdated ?? 0))[0]

/** The phone numbers that get no promotions, and whose they are. */
export function allDNDCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.promo')
  const scope = install(screen, {
    maxDNDLoad: pageSize,
    get allDNDArr(): { number: string; customer: string }[] {
      const numbers = newest(campaignSvc.getCrmDNDArr())?.numberArr ?? []
      return numbers.map((number) => {
        // Customers are looked up by the number without its country code, while the list keeps the
        // number as recorded. Of several matches the first is named; with none the name is empty.
        const [customer] = customerDataSvc.getCustomersByPhone(withoutCountryCode(number))
        return { number, customer: customer?.first_name ?? '' }
      })
    },
    loadMore(): void {
      scope.maxDNDLoad += pageSize
    },
  })
  return scope
}

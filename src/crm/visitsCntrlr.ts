/*
 * Keeps the list of visits and the form that adds or changes one, with customers ticked from the
 * register. The form consists of `visit`, the ticked ids in `visitors` and, for an edited visit,
 * the customers who have left the register; `save` joins them into one record and sends it. The
 * list is sorted newest first and has either all visits or those that the dates found. How much of
 * each list is shown grows in steps of 30.
 */
import { computed, nextTick } from 'vue'
import { campaignServerApis } from '@/api/campaignServerApis'
import type { CollectionItem } from '@/databases/liveCollection'
import type { Visit } from '@/documents/campaigns'
import type { Customer } from '@/documents/person'
import { go } from '@/frame/navigation/navigation'
import { recordSearch } from '@/frame/finding/recordSearch'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { shopClock } from '@/frame/writing/shopClock'
import { customerDataSvc } from '@/people/customerDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { campaignSvc } from './campaignSvc'
import { crmDocument } from './crmDocuments'
import { atSameTime, midnight } from './personalDays'
import { isAsOpened, saveRecord, tell } from './saveRecord'

export type VisitsScope = ReturnType<typeof visitsCntrlr>

/** A new visit, or with an `_id` the one that is being changed. */
type VisitForm = Partial<Omit<Visit, 'date' | 'customers'>> & { date: Date | null }

const pageSize = 30
const search = recordSearch<Customer>(searchTextOf)

const newVisit = (): VisitForm => ({ date: new Date(shopClock.now()) })
/**
 * NaN for a visit without a date: sorting counts that as 0 and puts it behind the dated ones, and
 * the filter leaves it out, as comparisons with NaN are false.
 */
const timeOf = ({ date }: Visit): number => (typeof date === 'string' ? Date.parse(date) : NaN)

/** Who came into the shop, and when. */
export function visitsCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.promo')
  // Computed values run when they are first read, so they can refer to `scope` before it is set
  // below.
  const found = computed(() => search.find(customerDataSvc.getCustomersByName(), scope.search))
  // `toSorted` returns a copy, so neither the stored visits nor the filtered ones are reordered.
  const newestFirst = computed(() =>
    (scope.filtered ?? campaignSvc.getAllVisits()).toSorted(
      (one, other) => (timeOf(other) || 0) - (timeOf(one) || 0),
    ),
  )

  const scope = install(screen, {
    search: '',
    /** Who came, by the ids of their documents. */
    visitors: new Set<string>(),
    /** Those of the edited visit whom the register does not have any more: they came all the same. */
    formerVisitors: [] as Visit['customers'],
    visit: newVisit(),
    visitFilter: {} as { startDate?: Date; endDate?: Date },
    /** What the dates found; it stays until somebody asks again. */
    filtered: undefined as CollectionItem<Visit>[] | undefined,
    maxCusLoadLength: pageSize,
    maxVisitLoadLength: pageSize,

    get customers(): readonly Customer[] {
      return customerDataSvc.getAllCustomers()
    },
    get shownCustomers(): readonly Customer[] {
      return found.value.slice(0, scope.maxCusLoadLength)
    },
    get visits(): readonly CollectionItem<Visit>[] {
      return newestFirst.value
    },
    load30MoreCus(): void {
      scope.maxCusLoadLength += pageSize
    },
    load30MoreVisit(): void {
      scope.maxVisitLoadLength += pageSize
    },

    toggleVisitor({ _id }: Customer): void {
      // `delete` tells whether the id was there; if it was not, the customer is ticked now.
      if (!scope.visitors.delete(_id)) scope.visitors.add(_id)
    },
    changeDay(day?: Date): void {
      // Only the day changes: a visit at 14:30 stays at 14:30. Without an earlier date it is set
      // to midnight, and without a day the date is cleared.
      scope.visit.date = day ? atSameTime(day, scope.visit.date) : null
    },

    create: () => save('Visit added!'),
    confirmEdit: () => save('Visit updated!'),
    cancel(): void {
      scope.visit = newVisit()
      scope.visitors.clear()
      scope.formerVisitors = []
    },
    /** A filtered list may show it as it was. */
    edit(listed: Visit): void {
      // The date and the customers are kept in another shape by the form. The rest, `_rev`
      // included, stays together, so that `save` can tell whether the visit was changed meanwhile.
      const { date, customers, ...visit } = crmDocument('visit', listed._id) ?? listed
      scope.visit = { ...visit, date: date ? new Date(date) : null }
      scope.visitors = new Set(customers.map(({ _id }) => _id))
      scope.formerVisitors = customers.filter(({ _id }) => !customerDataSvc.getFullCustomerDoc(_id))
      // Waits until Vue has updated the page, so that it scrolls to the form as it then stands.
      void nextTick(() => document.getElementById('visit')?.scrollIntoView({ behavior: 'smooth' }))
    },
    async delete(visit: Visit): Promise<void> {
      if (!(await saveRecord(campaignServerApis.visitApi, { ...visit, deleted: '1' }))) return
      // The found visits are a fixed array that would go on showing the deleted one, so the full
      // list comes back.
      scope.filtered = undefined
      void tell({ title: 'Success', text: 'Visit deleted!' })
    },

    /** Both days count whole. */
    filter(): void {
      const { startDate, endDate } = scope.visitFilter
      if (!startDate || !endDate) return void tell({ title: 'Warning', text: 'Please select both dates' })
      // The end is the midnight after the last day: for 1 to 2 May the span runs from 1 May 00:00
      // to 3 May 00:00, in the shop's zone.
      const [from, to] = [midnight(startDate), midnight(endDate, { days: 1 })].map(Number) as [number, number]
      scope.filtered = campaignSvc
        .getAllVisits()
        .filter((visit) => timeOf(visit) >= from && timeOf(visit) <= to)
    },
    clear(): void {
      scope.visitFilter = {}
      scope.filtered = undefined
    },
  })

  async function save(success: string): Promise<void> {
    // When editing, `visitors` also has the ids of customers no longer in the register. They find
    // no match here and come back from `formerVisitors` with the names stored in the visit.
    const here = customerDataSvc.getCustomersByName().filter(({ _id }) => scope.visitors.has(_id))
    const customers = [...here.map(({ _id, first_name: name }) => ({ _id, name })), ...scope.formerVisitors]
    if (!customers.length)
      return void tell({ title: 'No customers selected', text: 'Please select the customers' })
    // Remembered, because the form may be replaced while the request is on its way: if another
    // visit was opened for editing by then, the check after saving leaves it alone.
    const form = scope.visit
    const { date, ...visit } = form
    if (!isAsOpened(visit, crmDocument('visit', visit._id))) return
    // The date goes out as ISO text, the form in which `timeOf` reads it again, or as null if none
    // is set.
    const record = { ...visit, date: date?.toISOString() ?? null, customers }
    if (!(await saveRecord(campaignServerApis.visitApi, record))) return
    if (scope.visit === form) scope.cancel()
    void tell({ title: 'Success', text: success })
  }
  return scope
}

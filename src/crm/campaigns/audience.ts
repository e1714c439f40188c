import { computed, ref, shallowRef } from 'vue'
import type { Customer, Gender } from '@/documents/person'
import { recordSearch } from '@/frame/finding/recordSearch'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { shopClock } from '@/frame/writing/shopClock'
import { customerDataSvc } from '@/people/customerDataSvc'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { comesRound, endOfDay, isWithin, lastVisitOf, midnight } from '../personalDays'
import { tell } from '../saveRecord'

export interface CustomerFilter {
  /** Found in any field. */
  cusName: string
  gender?: Gender
  /** Birthday, anniversary or last visit between the two dates. */
  type?: 'B' | 'A' | 'L'
  dateFrom?: Date
  dateTo?: Date
}

type Rule = (customer: Customer) => boolean

const search = recordSearch<Customer>(searchTextOf)
const shownRows = 10

const dateRules: Record<NonNullable<CustomerFilter['type']>, (from: Date, to: Date) => Rule> = {
  B: (from, to) => (customer) => comesRound(customer.birth_date, from, to),
  A: (from, to) => (customer) => comesRound(customer.anniversary, from, to),
  L: (from, to) => (customer) => isWithin(lastVisitOf(customer), from, to),
}

const everybody = (): Rule => () => true

function only(customers: readonly { _id: string }[]): Rule {
  const ids = new Set(customers.map(({ _id }) => _id))
  return ({ _id }) => ids.has(_id)
}

/** Whom a campaign is for. The list follows the register; who is marked in it is up to the user. */
export function installAudience<S extends RootState>(screen: S) {
  const all = computed(() => customerDataSvc.getCustomersByName())
  const rule = shallowRef(everybody())
  const chosen = computed(() => all.value.filter(rule.value))
  // Everybody or nobody is marked, but for these: who turns up later is treated like the others.
  const areMarked = ref(true)
  const exceptions = shallowRef<ReadonlySet<string>>(new Set())
  const shown = computed(() => search.find(chosen.value, scope.filter.cusName).slice(0, shownRows))

  function markAll(isMarked: boolean): void {
    areMarked.value = isMarked
    exceptions.value = new Set()
  }

  const scope = install(screen, {
    filter: { cusName: '' } as CustomerFilter,

    get customersList(): readonly Customer[] {
      return chosen.value
    },
    /** The first of them, narrowed while somebody types. */
    get shownCustomers(): readonly Customer[] {
      return shown.value
    },
    /** None when nobody is marked, which is told. */
    markedCustomers(): Customer[] | undefined {
      const marked = chosen.value.filter(scope.isChecked)
      if (!marked.length) return void tell('Customers not selected', 'Error')
      return marked
    },

    isChecked: ({ _id }: Customer): boolean => areMarked.value !== exceptions.value.has(_id),
    checkCustomer({ _id }: Customer): void {
      const others = new Set(exceptions.value)
      if (!others.delete(_id)) others.add(_id)
      exceptions.value = others
    },
    checkAll: () => markAll(true),
    uncheckAll: () => markAll(false),

    /** Takes those of whom the rule holds, also when somebody changes later, and marks them. */
    choose(isMeant: Rule = everybody()): void {
      rule.value = isMeant
      scope.checkAll()
    },
    chooseOnly: (customers: readonly { _id: string }[]): void => scope.choose(only(customers)),
    /** What is sent again, because no answer came, goes to the same people. */
    holdCustomers(): void {
      rule.value = only(chosen.value)
    },

    resetFilter(): void {
      const now = new Date(shopClock.now())
      scope.filter = { cusName: '', dateFrom: midnight(now, { days: -7 }), dateTo: now }
    },

    filterCustomers(): void {
      const { filter } = scope
      const { cusName, gender, type } = filter
      const rules: Rule[] = []
      if (type) {
        if (!filter.dateFrom || !filter.dateTo) return void tell('Please choose the date range', 'Error')
        filter.dateFrom = midnight(filter.dateFrom)
        filter.dateTo = endOfDay(filter.dateTo)
        rules.push(dateRules[type](filter.dateFrom, filter.dateTo))
      }
      if (gender) rules.push((customer) => String(customer.gender) === gender)
      if (cusName) rules.push((customer) => search.find([customer], cusName).length > 0)
      scope.choose((customer) => rules.every((isMet) => isMet(customer)))
    },
  })
  return scope
}

export type Audience = ReturnType<typeof installAudience<RootState>>

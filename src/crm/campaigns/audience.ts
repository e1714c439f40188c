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

const lacksDates = ({ type, dateFrom, dateTo }: CustomerFilter) => !!type && !(dateFrom && dateTo)

/** Nobody while it asks for days that are not chosen yet. */
function rulesOf({ gender, type, dateFrom, dateTo }: CustomerFilter): Rule[] {
  const rules: Rule[] = []
  if (gender) rules.push((customer) => String(customer.gender) === gender)
  if (type)
    rules.push(dateFrom && dateTo ? dateRules[type](midnight(dateFrom), endOfDay(dateTo)) : () => false)
  return rules
}

const everybody = (): Rule => () => true

function only(customers: readonly { _id: string }[]): Rule {
  const ids = new Set(customers.map(({ _id }) => _id))
  return ({ _id }) => ids.has(_id)
}

/**
 * Whom a campaign is for: those whom the screen shows, as soon as the form changes. The list follows the register; who is
 * marked in it is up to the user.
 */
export function installAudience<S extends RootState>(screen: S) {
  const all = computed(() => customerDataSvc.getCustomersByName())
  const rule = shallowRef(everybody())
  const chosen = computed(() => all.value.filter(rule.value))
  const narrowed = (customers: readonly Customer[]) => {
    const rules = rulesOf(scope.filter)
    return rules.length ? customers.filter((customer) => rules.every((isMet) => isMet(customer))) : customers
  }
  const found = computed(() => narrowed(search.find(chosen.value, scope.filter.cusName)))
  // Everybody or nobody is marked, but for these: who turns up later is treated like the others.
  const areMarked = ref(true)
  const exceptions = shallowRef<ReadonlySet<string>>(new Set())

  function markAll(isMarked: boolean): void {
    areMarked.value = isMarked
    exceptions.value = new Set()
  }

  function hold(customers: readonly { _id: string }[]): void {
    rule.value = only(customers)
    Object.assign(scope.filter, { cusName: '', gender: undefined, type: undefined })
  }

  const scope = install(screen, {
    filter: { cusName: '' } as CustomerFilter,

    get customersList(): readonly Customer[] {
      return found.value
    },
    get shownCustomers(): readonly Customer[] {
      return found.value.slice(0, shownRows)
    },
    /** None when nobody is marked, which is told. Who was picked one by one stays so while others are looked for. */
    markedCustomers(): Customer[] | undefined {
      if (lacksDates(scope.filter)) return void tell({ title: 'Error', text: 'Please choose the date range' })
      const marked = (areMarked.value ? found.value : narrowed(chosen.value)).filter(scope.isChecked)
      if (!marked.length) return void tell({ title: 'Error', text: 'Customers not selected' })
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
    /** Whatever the form says. */
    chooseOnly(customers: readonly { _id: string }[]): void {
      hold(customers)
      scope.checkAll()
    },
    /** What is sent again, because no answer came, goes to the same people. */
    holdCustomers: (): void => hold(found.value),

    resetFilter(): void {
      const now = new Date(shopClock.now())
      scope.filter = { cusName: '', dateFrom: midnight(now, { days: -7 }), dateTo: now }
    },

    filterCustomers(): void {
      if (lacksDates(scope.filter)) return void tell({ title: 'Error', text: 'Please choose the date range' })
      scope.checkAll()
    },
  })
  return scope
}

export type Audience = ReturnType<typeof installAudience<RootState>>

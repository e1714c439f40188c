import { computed, markRaw } from 'vue'
import { renewWithCopy } from '@/databases/pastSales'
import { fullName } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { recordSearch } from '@/frame/finding/recordSearch'
import { momentInShop, shopNow } from '@/frame/writing/shopZone'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { sendCreditNotification, type NoticeKind } from './creditNotices'
import { creditReport, openCreditReport, type PersonsCredit } from './creditReport'
import type { BillPeriod } from './openBills'

export type CreditReportScope = ReturnType<typeof creditReceivableReportCntrlr>

const filters = {
  All: () => true,
  'Crossed due Date': ({ overDueDateAmt }: PersonsCredit) => overDueDateAmt > 0,
  'Near due Date': ({ nearDueDateAmt }: PersonsCredit) => nearDueDateAmt > 0,
}
type FilterName = keyof typeof filters

/** A day that the month does not have runs on into the next one. */
export function adjustMonth(offset: number, day = shopNow()): Date {
  const moved = new Date(day)
  moved.setMonth(moved.getMonth() + offset)
  return moved
}

export const nameOf = ({ customer, supplier }: PersonsCredit): string => fullName(customer ?? supplier ?? {})

/** Who owes what, or whom the shop owes what. */
export function creditReceivableReportCntrlr(screen: RootState) {
  const search = recordSearch<PersonsCredit>(searchTextOf)
  const filtered = computed(() =>
    creditReport.allCreditDetails.filter(filters[scope.creditsSelectionFilterModel]),
  )
  // Raw: a watched list of thousands is slow to draw from.
  const found = computed(() => markRaw([...search.find(filtered.value, scope.creditSearch)]))

  const scope = install(installCommonToolkit(screen), {
    creditReport,
    creditSearch: '',
    creditsSelectionFilter: Object.keys(filters) as FilterName[],
    creditsSelectionFilterModel: 'All' as FilterName,
    /** What was searched for, of the chosen ones. */
    get filteredDetails() {
      return found.value
    },
    creditRpt: {
      start_date: momentInShop(adjustMonth(-2)),
      end_date: momentInShop(shopNow()),
    } as BillPeriod,
    /** Who is to be reminded, in the order in which they were chosen. */
    checkedCreditArray: markRaw<readonly PersonsCredit[]>([]),
    m_checkThisRow(credit: PersonsCredit): void {
      const others = scope.checkedCreditArray.filter((other) => other !== credit)
      const wasChecked = others.length < scope.checkedCreditArray.length
      scope.checkedCreditArray = markRaw(wasChecked ? others : [...others, credit])
    },
    isChecked: (credit: PersonsCredit) => scope.checkedCreditArray.includes(credit),
    /** Suppliers get no text messages. */
    get paymentNotificationType(): NoticeKind[] {
      return creditReport.side.title === 'Customer' ? ['SMS', 'email'] : ['email']
    },
    async sendCreditNotification(kind: NoticeKind): Promise<void> {
      const credits = scope.checkedCreditArray
      scope.checkedCreditArray = markRaw([])
      await sendCreditNotification(kind, credits)
    },

    getCreditReportByDate: (period: BillPeriod) => openCreditReport(creditReport.side, period),
  })

  renewWithCopy(
    () => creditReport.stage,
    () => void openCreditReport(creditReport.side, creditReport.period),
  )
  rootState.goBack = () => go('app.payments')
  // The first key press would have to read all bills.
  setTimeout(() => void search.prepare(filtered.value))
  return scope
}

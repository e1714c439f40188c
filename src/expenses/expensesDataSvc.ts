import { reactive } from 'vue'
import type { StoredDocument } from '@/documents/storedDocument'
import {
  applyChange,
  createLiveCollection,
  emptyCollection,
  documentOf,
  PouchDbItem,
} from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { momentInShop, shopNow } from '@/frame/writing/shopZone'
import { listen } from '@/state/events'
import { rootState } from '@/state/rootState'
import { expensesServerApis, type CategoryReport, type ExpenseSums } from '@/api/expensesServerApis'
import { inBackground } from '@/api/inBackground'

export interface ExpenseCategory extends StoredDocument, Partial<ExpenseSums> {
  name?: string
  orderStatus?: string
}

const categories = createLiveCollection<ExpenseCategory>()
const summary: ExpenseSums = reactive({ count: 0, total: 0 })

const quietTime = 1000
let timer: ReturnType<typeof setTimeout> | undefined
let isAsking = false

/** From 1 April to 31 March, both at the start of the day. */
function getCurrentSessionYear() {
  const today = shopNow()
  const year = today.getFullYear() - (today.getMonth() < 3 ? 1 : 0)
  return {
    startDate: momentInShop(new Date(year, 3, 1)),
    endDate: momentInShop(new Date(year + 1, 2, 31)),
    includeAllSubCategories: true,
  }
}

function showTotals({ categoryReport, summary: sums }: CategoryReport): void {
  for (const item of [...categories.collection]) {
    const { total, count } = categoryReport[item._id] ?? {}
    if (total === undefined) continue
    categories.collection[item.$index] = PouchDbItem({ ...item, total, count }, item.$index)
  }
  Object.assign(summary, sums)
}

async function askForTotals(): Promise<void> {
  if (!rootState.isLoggedIn) return
  if (isAsking) return fillExpenses()
  isAsking = true
  const { startDate, endDate, includeAllSubCategories } = getCurrentSessionYear()
  const period = {
    categoryIdArr: [],
    startDate: String(startDate.getTime()),
    endDate: String(endDate.getTime()),
    bIncludeChildren: includeAllSubCategories,
  }
  try {
    showTotals(await inBackground(() => expensesServerApis.getExpensesForCatArr(period)))
  } catch {
    // The last totals stay until the next expense asks again.
  } finally {
    isAsking = false
  }
}

/** Only the last of a burst of changes asks the server. */
function fillExpenses(): void {
  clearTimeout(timer)
  timer = setTimeout(() => void askForTotals(), quietTime)
}

/** Expense categories with what was spent on each in this financial year. */
export const expensesDataSvc = {
  fillExpenses,
  /** For callers to come: the categories themselves. */
  getAllDocs: () => categories.collection,
  getDocByCouchId: (id: string) => documentOf(categories, id),
  /** For callers to come: a category by its number. */
  getDocById: (id: string | number) => expensesDataSvc.getDocByCouchId(`exc_${id}`),
  /** For callers to come: the financial year. */
  getCurrentSessionYear,
  /** For callers to come: what was spent in it. */
  getSummary: () => summary,
}

export function startExpensesDataSvc(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents2<ExpenseCategory>({
    dbSufix: 'maindb',
    docType: 'exc',
    handlePouchChangesEvent: (change) =>
      applyChange(change, categories, { pop: (category) => category.orderStatus === 'completed' }),
    forgetDocuments: () => emptyCollection(categories),
  })
  pouchChangesEventHelper.listenToPouchDbChangesEvents2({
    dbSufix: 'maindb',
    docType: 'ex',
    handlePouchChangesEvent: fillExpenses,
    forgetDocuments: () => void Object.assign(summary, { count: 0, total: 0 }),
  })
  // The databases are open before anybody may ask the server.
  listen('employeeLogginSuccess', fillExpenses)
}

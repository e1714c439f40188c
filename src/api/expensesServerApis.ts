import { endpoint, restClient } from './restClient'

export interface ExpenseSums {
  total: number
  count: number
}

export interface ExpensePeriod {
  /** Categories by their `_id`; none asks for all. */
  categoryIdArr: string[]
  /** Milliseconds of local midnight at the start of the first and of the last day; the last day counts whole. */
  startDate: string
  endDate: string
  bIncludeChildren: boolean
}

export interface CategoryReport {
  categoryReport: Record<string, ExpenseSums | undefined>
  summary: ExpenseSums
}

export const expensesServerApis = restClient('reply', {
  getExpensesForCatArr: endpoint<ExpensePeriod, CategoryReport>('GET', 'expenses/getExpensesForCatArr'),
  getExpenses: endpoint<object>('GET', 'expenses/getExpenses'),
  saveExpense: endpoint<object>('PUT', 'expenses/saveExpense', { once: 'form', named: 'The expense' }),
  saveExpenseCategory: endpoint<object>('PUT', 'expenses/saveExpenseCategory', { once: 'form' }),
})

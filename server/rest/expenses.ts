/*
 * Keeps the expenses of a shop and their categories, and sums them up for a period. Expenses and
 * categories lie in the same database and are told apart by the prefixes "ex_" and "exc_", which
 * the saving handlers also use to decide between a stored entry and a new one. The report sets up
 * a row for each category first and then goes once through the expenses.
 */
import { money } from '@/sharedRules/roundOff'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'
import { amountFrom } from './amountFrom'
import type { Handlers } from './request'

interface Expense extends Doc {
  categoryId: string
  amount: number
  time: number
}

interface ExpenseCategory extends Doc {
  name: string
  deleted?: string
}

interface Period {
  /** One text, several, or none for all categories. */
  categoryIdArr?: string | string[]
  startDate?: string
  endDate?: string
}

const day = 86_400_000

export const expenses: Handlers = {
  async 'expenses/getExpensesForCatArr'({ shop, params }) {
    const { categoryIdArr, startDate, endDate } = params as Period
    // One text and a list both end up as a list, and empty texts drop out. What remains empty asks
    // for all categories, including those marked as deleted.
    const asked = [categoryIdArr ?? []].flat().filter(Boolean)
    const from = Number(startDate) || 0
    // The last day is named by its first moment and counts whole.
    const until = endDate ? Number(endDate) + day : Infinity
    const categories = asked.length
      ? asked
      : (await shop.maindb.all<ExpenseCategory>('exc_')).map(({ _id }) => _id)
    // Categories without expenses are told too, so that no client keeps an old figure.
    const categoryReport = Object.fromEntries(categories.map((id) => [id, { total: 0, count: 0 }]))
    const summary = { count: 0, total: 0 }
    for (const { categoryId, amount, time } of await shop.maindb.all<Expense>('ex_')) {
      // An expense of a category that was not asked for has no row and stays out of the summary as
      // well.
      const row = Object.hasOwn(categoryReport, categoryId) ? categoryReport[categoryId] : undefined
      // The end is exclusive: 86,399,999 ms after endDate still counts, 86,400,000 does not.
      if (!row || time < from || time >= until) continue
      for (const sum of [row, summary]) {
        sum.count++
        // Rounding after each addition keeps fractions of binary numbers, as in 0.1 + 0.2, from
        // piling up.
        sum.total = money(sum.total + amount)
      }
    }
    return { categoryReport, summary }
  },

  'expenses/getExpenses': ({ shop }) => shop.maindb.all('ex_'),

  async 'expenses/saveExpense'({ shop, params }) {
    const { _id, categoryId, amount, time, ...more } = params as Partial<Expense>
    const category = await shop.maindb.get(String(categoryId))
    // The prefix matters because any other document of this database would be found as well.
    if (!category || !String(categoryId).startsWith('exc_')) throw new Refusal('Please choose a category')
    const sum = amountFrom(amount)
    if (!sum) throw new Refusal('Please enter an amount')
    // An "ex_" id replaces that expense, anything else gets a new number. Without a usable time
    // the expense counts as made now.
    shop.maindb.save({
      ...more,
      _id: _id?.startsWith('ex_') ? _id : `ex_${shop.registers.nextNumber('ex')}`,
      categoryId,
      amount: sum,
      time: Number(time) || Date.now(),
    })
    return { message: 'Expense saved' }
  },

  async 'expenses/saveExpenseCategory'({ shop, params }) {
    const { _id, name: typed, ...more } = params as Partial<ExpenseCategory>
    // Trimmed before the check, so a name of spaces is refused.
    const name = String(typed ?? '').trim()
    if (!name) throw new Refusal('Please enter a name')
    const id = _id?.startsWith('exc_') ? _id : `exc_${shop.registers.nextNumber('exc')}`
    shop.maindb.save({ ...more, _id: id, name })
    return { message: 'Category saved' }
  },
}

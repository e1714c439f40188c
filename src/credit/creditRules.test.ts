/*
 * Checks the rules for selling on credit with tables of small amounts: the person's limit, credit
 * against the total of the bill, and the change that is given back. Many cases lie one hundredth
 * apart, so that a slip in rounding or comparing shows.
 */
import { describe, expect, it } from 'vitest'
import {
  aboveTotalWithoutCash,
  changeDue,
  creditKinds,
  creditLimitRefusal,
  isCreditAboveTotal,
} from './creditRules'

const { sale } = creditKinds
const credit = (payment_amount: number) => ({ payment_type: sale.type, payment_amount })
const cash = (payment_amount: number) => ({ payment_type: 'Cash', payment_amount })
const cheque = (payment_amount: number) => ({ payment_type: 'Cheque', payment_amount })
/**
 * 100 less 69.70 leaves 30.30. Binary fractions hold neither 69.7 nor 30.3 exactly, so an
 * unrounded comparison could refuse the exact rest.
 */
const bill = { person: 'Anu Rao', creditLimit: 100, creditUsed: 69.7, total: 500, payments: [] }

describe('the credit limit', () => {
  it.each([
    ['takes exactly what is left', {}, 30.3, undefined],
    ['refuses one paisa more', {}, 30.31, 'Maximum credit limit exceeded'],
    [
      'counts the credit already on the bill',
      { payments: [credit(10)] },
      20.31,
      'Maximum credit limit exceeded',
    ],
    [
      'is nothing where none is set',
      { creditLimit: undefined, creditUsed: 0 },
      0.01,
      'Maximum credit limit exceeded',
    ],
    ['needs somebody', { person: undefined }, 1, sale.nobody],
  ])('%s', (_, more, amount, refusal) => {
    // With 10 already on the bill, 69.70 + 10 + 20.31 makes 100.01 and is refused.
    expect(creditLimitRefusal(sale, { ...bill, ...more }, amount)).toBe(refusal)
  })
})

it.each([
  ['a first payment of the whole bill', [], sale.type, 30.3, false],
  ['a first payment above it', [], sale.type, 30.31, true],
  ['cash above the bill', [], 'Cash', 50, false],
  ['cash after credit, to the paisa', [credit(10.1)], 'Cash', 20.2, false],
  ['cash after credit, above the bill', [credit(10.1)], 'Cash', 20.21, true],
  ['credit after cash, which checkout measures', [cash(20)], sale.type, 20, false],
])('measures credit against the bill: %s', (_, payments, type, amount, isAbove) => {
  // The bill is 30.30. Cash alone may exceed it, but after 10.10 on credit 20.20 just fits and
  // 20.21 does not.
  expect(isCreditAboveTotal(sale, { payments, total: 30.3 }, type, amount)).toBe(isAbove)
})

it.each([
  ['cash', [credit(30), cash(50)], -50, 0, 50],
  ['a paisa on credit', [cheque(30), credit(0.01)], -0.01, 0.01, 0],
  ['a cheque beside cash', [cheque(40), cash(5)], -15, 10, 0],
])('gives change on cash only: %s above the total', (_, payments, amount_due, above, change) => {
  const bill = { payments, total: 30, amount_due }
  // Credit of 30 covers the bill, so 50 in cash comes back whole. A cheque of 40 is 10 above it,
  // and then not even the 5 in cash is returned.
  expect([aboveTotalWithoutCash(bill), changeDue(bill)]).toEqual([above, change])
})

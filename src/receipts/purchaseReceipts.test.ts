/*
 * Builds a purchase receipt from lines with fractions of a paisa and checks its first two sums.
 */
import { expect, it } from 'vitest'
import { rootState } from '@/state/rootState'
import { purchaseReceipt, type PurchaseReceiptHost } from './purchaseReceipts'

/**
 * Just the second total is rounded: 743.654 and 236.474 become 743.65 and 236.47. Together they
 * make 980.12, which is 0.01 short of the purchase's 980.13.
 */
const line = (total: number) => ({
  name: 'Rice',
  unit: 'pcs',
  quantity: 1,
  purchasePrice: total,
  total,
  totalNoGlobalDiscount: Math.round(total * 100) / 100,
})

it('shows parts of a paisa as rounding, not as a discount that nobody gave', () => {
  const receiveData = { cart: [line(743.654), line(236.474)], total: 980.13, totalNoGlobalDiscount: 980.13 }
  // Inherits from the root state, so the receipt data is set without touching the shared object.
  const host = Object.assign(Object.create(rootState), { serverReceiveDataClone: { receiveData } })
  const { sums } = purchaseReceipt(host as PurchaseReceiptHost)
  expect(sums.slice(0, 2).map(({ label, value }) => `${label} ${value}`)).toEqual([
    'Round off 0.01',
    'Total: 980.13',
  ])
})

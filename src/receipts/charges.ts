import type { SaleState } from '@/documents/openSale'
import { money } from '@/sharedRules/roundOff'

/**
 * Service and other charges of a sale, without their taxes: what its goods cost less than its subtotal. These are three
 * rounded sums, which may differ by a paisa where nothing is charged.
 */
export function chargesOf({
  subtotal = 0,
  noTaxNoDiscountNoCharges = subtotal,
}: Partial<Pick<SaleState, 'subtotal' | 'noTaxNoDiscountNoCharges'>>): number {
  const charges = money(subtotal - noTaxNoDiscountNoCharges)
  return Math.abs(charges) > 0.015 ? charges : 0
}

/*
 * Gives a finished sale its number, times and shop heading: sale 12 becomes "POS 12", and one
 * moment appears both as UTC in ISO form and as printedTime writes it for the shop.
 */
import type { SaleState } from '@/documents/openSale'
import { printedTime } from '../shopTime'
import type { SaleTerms } from './saleState'

/** What a finished sale has besides an open one. */
export function receiptFields(
  sale_id: number,
  time: number,
  { settings }: Pick<SaleTerms, 'settings'>,
): Partial<SaleState> {
  const { company, address, phone } = settings.ownersInfo
  return {
    sale_id: `POS ${sale_id}`,
    sale_time: new Date(time).toISOString(),
    transaction_time: printedTime(time, settings),
    receipt_title: 'Sales Receipt',
    company_name: company,
    company_address: address,
    company_phone: phone,
  }
}

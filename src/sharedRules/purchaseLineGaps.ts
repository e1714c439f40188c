import type { PurchaseCartLine } from '@/documents/openPurchase'
import { goodsWithMrp, kindOfGoods } from './goodsKinds'

type AskedLine = Pick<
  PurchaseCartLine,
  ('hasBatchNumber' | 'batchId' | 'hasExpiryDate' | 'expiry') | ('mrp' | 'sellingPrice' | 'bOTG')
>

/** Pharmacies sell for what is printed on the pack; what goes into dishes is not sold. */
export function pricesOfLine(appType?: string, ItemType?: string) {
  const kind = kindOfGoods(appType, ItemType)
  const isSold = kind !== 'pharmacy' && kind !== 'ingredient'
  return { mrp: isSold && goodsWithMrp.includes(kind), sellingPrice: isSold, isOptional: kind === 'other' }
}

/** The fields of the batch form that a purchase line still lacks, by the names that they have there. */
export function gapsOfLine(line: AskedLine, appType?: string, ItemType?: string): string[] {
  const asked = pricesOfLine(appType, ItemType)
  const gaps = {
    'Batch ID': line.hasBatchNumber && !line.batchId,
    'MRP Price': asked.mrp && !line.mrp,
    'Selling Price': asked.sellingPrice && !asked.isOptional && !line.bOTG && !line.sellingPrice,
    'Expiry Date': line.hasExpiryDate && !line.expiry,
  }
  return Object.entries(gaps).flatMap(([name, isMissing]) => (isMissing ? [name] : []))
}

import type { Batch } from '@/documents/item'
import { shopClockText } from '@/frame/writing/shopDates'
import type { BarcodeSettings, Label } from '@/receipts/records'
import { rootState } from '@/state/rootState'
import type { ItemRecord } from '../itemRecords'
import { codeToPrint, internalCode } from './labelCodes'

/** What is printed on the label of one stock line, by the names that label designs use. */
export interface LabelRecord extends Label {
  name: string
  /** How many labels. */
  copies: number
  /** Places of the first sheet that are used up already. */
  offset?: number
}

export const barcodeSettings = (): BarcodeSettings | undefined => rootState.mergedConfigurationsData?.barcode

/** The elements of the label design in force. */
export function labelDesign() {
  const { designs, currentDesign = '' } = barcodeSettings() ?? {}
  return designs?.[parseInt(String(currentDesign), 10)]?.data
}

function taxText({ salesTaxes, bSPTaxInclusive }: ItemRecord): string {
  if (!salesTaxes?.length) return 'No tax applied'
  return bSPTaxInclusive ? 'Prices are tax inclusive' : 'Prices are tax exlusive'
}

/** One for each piece in stock. */
export const copiesOf = ({ quantity }: Batch): number => Math.max(Math.ceil(quantity), 1)

const priceTexts = ({ mrp, sellingPrice }: Batch): Record<string, string> => ({
  mrp: `MRP ${mrp} /-`,
  sellingPrice: `Price ${sellingPrice} /-`,
})

/** The prices that the label design in force shows. */
export function pricesOnLabel(batch: Batch): string {
  const texts = priceTexts(batch)
  return (labelDesign() ?? []).flatMap(({ key }) => texts[key] ?? []).join(' · ')
}

/** None when the item has no code that fits on a label. */
export function labelOf(item: ItemRecord, batch: Batch): LabelRecord | undefined {
  const own = Number(item.item_number) ? String(item.item_number).trim() : undefined
  const internal = internalCode(item.item_id, batch.attributeInfo)
  const barcode = own ?? internal
  if (!barcode) return undefined
  const { expiry, skuName } = batch
  return {
    name: item.name,
    skuName,
    expiry: expiry ? `Exp.: ${shopClockText(expiry, 'MM/DD/YYYY')}` : ' Exp.: N.A.',
    ...priceTexts(batch),
    company: rootState.mergedConfigurationsData?.ownersInfo.company,
    bSPTaxInclusive: taxText(item),
    barcodeImage: internal,
    barcode: codeToPrint(barcode) || barcode,
    copies: copiesOf(batch),
    item_id: item.item_id,
  }
}

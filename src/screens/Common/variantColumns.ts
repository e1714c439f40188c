/*
 * Puts together the columns for a table of item variants, in the order in which they are shown.
 * Batch number and expiry date appear only where the given fields ask for them.
 */
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import type { Column } from '@/frame/widgets/tableColumns'
import type { VariantFields } from '@/items/variants'

/**
 * The least a row must have; a `Row` with further fields can show them through `more`.
 */
interface VariantRow {
  skuName: string
  batchId: string
  purchasePrice: number
  mrp: number
  sellingPrice: number
  quantity: number
  expiry?: string | null
}

/** Variants of an item with their batches and prices; `more` stands before the expiry date. */
export const variantColumns = <Row extends VariantRow>(
  { hasBatchNumber, hasExpiryDate }: VariantFields,
  more: Column<Row>[] = [],
): Column<Row>[] => {
  // A column that is not wanted leaves false or undefined in its place.
  const columns: (Column<Row> | false | undefined)[] = [
    { key: 'skuName', title: 'Variant', value: ({ skuName }) => skuName },
    hasBatchNumber && { key: 'batchId', title: 'B.id', value: ({ batchId }) => batchId },
    { key: 'purchasePrice', title: 'P.P', kind: 'money', value: ({ purchasePrice }) => purchasePrice },
    { key: 'mrp', title: 'MRP', kind: 'money', value: ({ mrp }) => mrp },
    { key: 'sellingPrice', title: 'S.P', kind: 'money', value: ({ sellingPrice }) => sellingPrice },
    { key: 'quantity', title: 'Qty', kind: 'number', value: ({ quantity }) => quantity },
    ...more,
    hasExpiryDate && {
      key: 'expiry',
      title: 'E.Date',
      // A missing, null or empty expiry gives an empty cell and never reaches the formatter.
      value: ({ expiry }) => (expiry ? getFormattedDateForReportDisplay(expiry) : ''),
    },
  ]
  // Takes out those gaps, so callers get columns only.
  return columns.filter((column) => !!column)
}

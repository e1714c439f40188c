import type { Batch } from '@/documents/item'
import { noBatch } from '@/documents/stock'
import { getFormattedDateForReportDisplay } from '@/frame/writing/shopDates'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import type { ItemRecord } from '../itemRecords'

/** "12 strip" */
export const quantityText = ({ sellingUnitId }: ItemRecord, quantity: number | undefined): string =>
  `${quantity ?? ''} ${AppSettingDataSvc.getUnitName(sellingUnitId)}`.trim()

export const batchIdText = (batchId: string): string => (batchId === noBatch ? '---' : batchId)

/** What tells a stock line from the item's others: its variant, and its batch number or else its expiry date. */
export const lineName = ({ skuName, batchId, expiry }: Batch): string =>
  [skuName, batchId === noBatch ? getFormattedDateForReportDisplay(expiry) : batchId]
    .filter(Boolean)
    .join(' · ')

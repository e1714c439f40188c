import type { Batch } from '@/documents/item'
import { noBatch } from '@/documents/stock'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import type { ItemRecord } from '../itemRecords'

/** "12 strip" */
export const quantityText = ({ sellingUnitId }: ItemRecord, quantity: number | undefined): string =>
  `${quantity ?? ''} ${AppSettingDataSvc.getUnitName(sellingUnitId)}`.trim()

export const batchIdText = (batchId: string): string => (batchId === noBatch ? '---' : batchId)

/** What tells a stock line from the item's others: its variant and its batch number. */
export const lineName = ({ skuName, batchId }: Batch): string =>
  [skuName, batchId === noBatch ? '' : batchId].filter(Boolean).join(' · ')

import { masterOf } from '@/settings/AppSettingDataSvc'
import type { ItemRecord } from './itemRecords'

/** The unit masters of these ids; those that are gone are left out. */
export const unitsById = (ids: readonly number[]) => ids.flatMap((id) => masterOf('unit', id) ?? [])

/** Every unit in which the item can be counted. */
export const unitsOfItem = ({ unitsInfo }: Pick<ItemRecord, 'unitsInfo'>) =>
  unitsById(Object.keys(unitsInfo ?? {}).map(Number))

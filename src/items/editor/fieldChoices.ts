/*
 * Builds the value and label pairs that a field can be chosen from, looked up by the field's input
 * type. The table holds functions, so each call asks the settings again and no list is kept here.
 * Plain inputs such as text have no entry, and a lookup for them gives undefined.
 */
import type { Master } from '@/documents/masters'
import { inOrder } from '@/frame/finding/inOrder'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import { rootState } from '@/state/rootState'
import type { FieldInput } from './itemFields'
import { discountText } from '../variants'

export interface FieldChoice {
  value: number | string
  label: string
}

const inOrderOfLabels = (choices: FieldChoice[]) => inOrder(choices, ({ label }) => label)

const named = (masters: readonly Master[]): FieldChoice[] =>
  inOrderOfLabels(masters.map(({ id, name }) => ({ value: id, label: name })))

/** What can be chosen for a field. The suppliers are the people registers' own. */
export const fieldChoices: Partial<Record<FieldInput, () => FieldChoice[]>> = {
  // The values are the configuration's keys and therefore strings. Until that data is there, the
  // list is empty.
  itemTypes: () =>
    Object.entries(rootState.mergedConfigurationsData?.itemType ?? {}).map(([value, label]) => ({
      value,
      label,
    })),
  categories: () => named(AppSettingDataSvc.getAllCategory()),
  units: () => named(AppSettingDataSvc.getAllUnits()),
  slabs: () => named(AppSettingDataSvc.getAllSlabs()),
  racks: () => named(AppSettingDataSvc.getAllRacks()),
  subCategories: () => named(AppSettingDataSvc.getAllSubCategory()),
  manufacturers: () => named(AppSettingDataSvc.getAllManufacturer()),
  // Taxes keep the order in which the service gives them. GST with 5 percent reads `GST 5%`.
  taxes: () =>
    AppSettingDataSvc.getAllTaxes().map(({ id, name, percent }) => ({
      value: id,
      label: `${name} ${percent}%`,
    })),
  discounts: () =>
    inOrderOfLabels(
      AppSettingDataSvc.getAllDiscounts().map((discount) => ({
        value: discount.id,
        label: discountText(discount),
      })),
    ),
}

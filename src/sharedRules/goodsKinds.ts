import { isOn, type SettingsDocument } from '@/documents/settingsDocument'

/**
 * What a shop's goods are like, which decides what is asked about them. Restaurants have three kinds: dishes made
 * here, what goes into them, and what is served as it was bought.
 */
export const goodsKinds = ['retail', 'pharmacy', 'prepared', 'ingredient', 'served', 'other'] as const
export type GoodsKind = (typeof goodsKinds)[number]

export function kindOfGoods(appType?: string, ItemType?: string): GoodsKind {
  if (appType === 'retail' || appType === 'pharmacy') return appType
  if (appType !== 'restaurant') return 'other'
  if (ItemType === 'Prepared') return 'prepared'
  return ItemType === 'Ingredient' ? 'ingredient' : 'served'
}

/** Goods that are bought and sold as they are: those with a price printed on the pack. */
export const goodsWithMrp: readonly GoodsKind[] = ['retail', 'pharmacy', 'served']

/** Only restaurants tell their goods apart by type. */
export function fieldsOfType(appType?: string, ItemType?: string) {
  if (appType !== 'restaurant') return { isprepared: false, issellable: false, isbought: false, ItemType: '' }
  const isprepared = ItemType === 'Prepared'
  return { isprepared, issellable: ItemType !== 'Ingredient', isbought: !isprepared, ItemType }
}

/** Whether the prices of new goods include tax, unless somebody says otherwise. */
export function taxInPrices(appType?: string, settings?: Pick<SettingsDocument, 'tax'>) {
  const includesTax = isOn(settings?.tax?.itemPricesIncludesTax)
  return {
    // Nobody could untick it where the form has no box for it.
    bPPTaxInclusive: includesTax && kindOfGoods(appType) !== 'other',
    bSPTaxInclusive: includesTax,
  }
}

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

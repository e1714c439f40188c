/*
 * Checks the delivery cart on real item records from the practice shop, and the credit limit on
 * bare numbers. The cart test reads the lines as line number, item and quantity, so that one
 * comparison shows merging, removal and numbering together.
 */
import { expect, it } from 'vitest'
import type { Customer } from '@/documents/person'
import { defaultSettings } from '@/documents/defaultSettings'
import { itemDataSvc, startItemDataSvc } from '@/items/itemDataSvc'
import type { ItemRecord } from '@/items/itemRecords'
import { usePracticeShop } from '@/testing/practiceShop'
import { homeDeliveryHelper } from './homeDeliveryHelper'
import { homeDeliveryLogic2 } from './homeDeliveryLogic2'

usePracticeShop(startItemDataSvc, 'retail')

it('counts goods in a cart of its own, and gives no line number twice', () => {
  // Goods that need a batch, variant or unit chosen would not be added at all.
  const isPlain = (item: ItemRecord) =>
    !item.hasBatchNumber && !item.hasVariants && !item.is_serialized && !item.imeiCount && item.quantity! > 5
  const goods = itemDataSvc.getAllItems().filter(isPlain).slice(0, 3)
  const { saleDoc } = homeDeliveryHelper.initializeHDDoc(defaultSettings(), 'ravi')
  const lines = () => saleDoc.sale_items.map((line) => [line.line, line.item_id, line.quantity_purchased])
  const [one, two, three] = goods.map(({ item_id }) => item_id)

  for (const item of [...goods, goods[0]!]) homeDeliveryLogic2.addItem2Cart(item, saleDoc)
  homeDeliveryLogic2.decrement(saleDoc.sale_items, 1)
  homeDeliveryLogic2.addItem2Cart(goods[1]!, saleDoc)
  expect(lines()).toEqual([
    [1, one, 2],
    [3, three, 1],
    [4, two, 1],
  ])
  expect(saleDoc.sale_items[0]!.sellingPrice).toBe(goods[0]!.sellingPrice)
  const more = goods[0]!.quantity! + 1
  expect(homeDeliveryLogic2.checkLowInventory(one!, more)).toMatch('Less Than Zero')
})

// 400 + 50 + 50 is exactly 500 and still passes; one paisa more does not.
it.each([
  [50, true],
  [50.01, false],
])('lets somebody who owes 400 of 500, and 50 in this sale, buy for %d more: %s', (more, isGood) => {
  const customer = { credit_balance: 400, credit_limit: 500 } as Customer
  expect(homeDeliveryHelper.creditLimitGood(customer, 50, more)).toBe(isGood)
})

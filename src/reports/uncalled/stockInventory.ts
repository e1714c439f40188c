import { batchText, dayText, known, stockLines } from '../stockLists'

export const stockInventory = {
  /** Also what is counted below zero, but nothing that is used up. */
  getInventoryStock: () =>
    stockLines()
      .filter(({ batch }) => batch.quantity)
      .map(({ item, batch }) => ({
        item_number: known(item?.item_number),
        item_name: item?.name,
        stockKey: known(batch.stockKey),
        batch_id: batchText(batch.batchId),
        quantity: batch.quantity,
        reorderLevel: known(item?.reorderLevel),
        description: known(item?.description),
        expiry_date: dayText(batch.expiry),
      })),
}

import { plainItemInfo, type ItemInfo } from '@/documents/item'
import { isOn, type OnOff } from '@/documents/settingsDocument'

type Plain = Record<string, unknown>

const fields = { name: '', ...plainItemInfo }

/** Forms bring numbers as texts, flags as "" or in words, and much that no item has. */
function inTypeOf(plain: unknown, value: unknown): unknown {
  if (Array.isArray(plain)) return [value].flat().map(Number).filter(Boolean)
  if (typeof plain === 'number') return Number(value) || 0
  return typeof plain === 'boolean' ? isOn(value as OnOff) : String(value ?? '').trim()
}

/** What decides about the kind of stock lines an item has. It stays as it was when the item was made. */
const settled = ['hasBatchNumber', 'hasVariants', 'hasExpiryDate', 'attributes', 'is_serialized', 'imeiCount']

/** The fields of an item that a form brings, in their own types; all others stay as they were. */
export function itemInfo(form: Plain, before?: ItemInfo): ItemInfo {
  const info: Plain = { ...fields, ...before }
  for (const [name, plain] of Object.entries(fields)) {
    if (form[name] !== undefined && !(before && settled.includes(name)))
      info[name] = inTypeOf(plain, form[name])
  }
  // The client counts an empty type as neither sold nor bought.
  info.ItemType = form.ItemType || before?.ItemType || 'Normal'
  return withUnits(info as unknown as ItemInfo)
}

/** Stock is counted in selling units; unit 1 is the plain piece. */
export function withUnits(info: Omit<ItemInfo, 'unitsInfo'>): ItemInfo {
  const { purchasePrice } = info
  const factor = info.conversionFactor || 1
  const baseUnitId = info.sellingUnitId || 1
  const defaultPurchaseUnitId = info.purchaseUnitId || 1
  // Where both are the same unit, it is the selling one.
  const unitsInfo = {
    [defaultPurchaseUnitId]: { factor, purchasePrice },
    [baseUnitId]: { factor: 1, purchasePrice: purchasePrice / factor },
  }
  return { ...info, baseUnitId, defaultSellingUnitId: baseUnitId, defaultPurchaseUnitId, unitsInfo }
}

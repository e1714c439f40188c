/*
 * Judges an item form by the rules in `itemFields`. `problemsOf` gets the fields that are asked
 * and sorts its findings into missing fields, wrong values and mere advice, while `lacksTax`
 * answers by itself for inclusive prices. The form is only read here, and the caller decides what
 * a finding prevents.
 */
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { GoodsKind } from '@/sharedRules/goodsKinds'
import { itemFields, ruleOf, type FieldName, type FieldRule } from './itemFields'
import type { ItemForm } from './itemForm'

export interface Problems {
  /** Still to be filled in. */
  missing: FieldName[]
  complaints: Partial<Record<FieldName, string>>
  /** These block nothing. */
  advice: Partial<Record<FieldName, string>>
}

/**
 * Zero and false count as filled in; a text of nothing but blanks does not.
 */
const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || String(value).trim() === ''

/**
 * The lock wins over both ways of requiring, since nobody could fill in a locked field.
 */
export const isRequired = (rule: FieldRule, form: ItemForm, kind: GoodsKind): boolean =>
  (!!rule.required?.includes(kind) || !!rule.isRequired?.(form)) && !rule.isLocked?.(form)

const isMissing = (name: FieldName, form: ItemForm, kind: GoodsKind): boolean =>
  isRequired(ruleOf(name, form), form, kind) && isEmpty(form[name])

function complaintOf(name: FieldName, form: ItemForm, { minValue, maxValue }: SettingsDocument['imeiCount']) {
  const value = form[name]
  // Nobody could mend what is locked, such as a stock below zero.
  if (isEmpty(value) || (form.item_id && ruleOf(name, form).isLocked?.(form))) return undefined
  // Both limits are allowed themselves: with 0 to 4, a count of 4 passes and 5 does not.
  if (name === 'imeiCount' && (Number(value) < minValue || Number(value) > maxValue))
    return `IMEI count should be between ${minValue} to ${maxValue}`
  // Negated so that text which is no number is refused too, as NaN fails each comparison. Zero
  // passes.
  return itemFields[name].input === 'price' && !(Number(value) >= 0)
    ? 'Please enter positive number !'
    : undefined
}

function adviceOn(
  { purchasePrice = 0, convPurchasePrice, mrp, sellingPrice, ItemType }: ItemForm,
  costName: string,
) {
  // The price must be below both costs. At 120 a package and 10 a piece, a price of 50 gets no
  // advice. Without a converted price that cost counts as 0, and no positive price is below it.
  const isBelowCost = (price?: number) => !!price && price < purchasePrice && price < (convPurchasePrice ?? 0)
  const advice: Problems['advice'] = {}
  if (isBelowCost(mrp)) advice.mrp = `MRP should be greater than ${costName}`
  if (isBelowCost(sellingPrice)) advice.sellingPrice = `Selling price should be greater than ${costName}`
  else if (ItemType !== 'Prepared' && sellingPrice && mrp && sellingPrice > mrp)
    advice.sellingPrice = 'Selling price should be smaller than MRP'
  return advice
}

/** What keeps these fields from being sent, and what might be a mistake. */
export function problemsOf(
  form: ItemForm,
  fields: readonly FieldName[],
  kind: GoodsKind,
  imeiLimits: SettingsDocument['imeiCount'],
): Problems {
  // Fields without a complaint drop out, so the object made of these pairs is empty when all
  // values pass.
  const complaints = fields.flatMap((name) => {
    const complaint = complaintOf(name, form, imeiLimits)
    return complaint ? [[name, complaint]] : []
  })
  // The advice names the cost as the form does for this kind, such as "Estimated Cost" for
  // prepared goods.
  const { label, labels } = ruleOf('purchasePrice', form)
  return {
    missing: fields.filter((name) => isMissing(name, form, kind)),
    complaints: Object.fromEntries(complaints),
    advice: adviceOn(form, labels?.[kind] ?? label),
  }
}

/** A price that includes tax needs one, where these goods are asked for it. */
export const lacksTax = (form: ItemForm, fields: readonly FieldName[]): boolean =>
  (fields.includes('purchaseTaxes') && !!form.bPPTaxInclusive && !form.purchaseTaxes.length) ||
  (fields.includes('salesTaxes') && !!form.bSPTaxInclusive && !form.salesTaxes.length)

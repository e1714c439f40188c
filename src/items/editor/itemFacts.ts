/*
 * Turns one field of an item form into the text that the details show. The input type from
 * `ruleOf` picks the wording, and a value chosen from a list is looked up through `choicesOf`.
 */
import { amountText } from '@/frame/writing/moneyText'
import { getFormattedDateForReportDisplay, type DateValue } from '@/frame/writing/shopDates'
import type { FieldChoice } from './fieldChoices'
import { ruleOf, type FieldInput, type FieldName } from './itemFields'
import type { ItemForm } from './itemForm'

type Choices = (input: FieldInput) => FieldChoice[] | undefined

const noTaxes: Partial<Record<FieldName, string>> = {
  purchaseTaxes: 'No Purchase Taxes Added',
  salesTaxes: 'No Sales Taxes Added',
}

/** What an item's details say of one field. */
export function factText(name: FieldName, form: ItemForm, choicesOf: Choices): string {
  const { input } = ruleOf(name, form)
  const value = form[name]
  const labelOf = (id: unknown) => choicesOf(input)?.find((choice) => choice.value === id)?.label
  switch (input) {
    case 'check':
      return value ? 'Yes' : 'No'
    case 'price':
      // A quantity is typed like a price but is no money, so it stays a plain number.
      return value === undefined ? '' : name === 'quantity' ? String(value) : amountText(Number(value))
    case 'number':
    case 'text':
      return String(value ?? '')
    case 'date':
      return getFormattedDateForReportDisplay(value as DateValue)
    case 'taxes':
      // Ids that no choice matches are left out. If nothing remains, the text is the same as for
      // an empty list.
      return (value as number[]).flatMap((id) => labelOf(id) ?? []).join(', ') || noTaxes[name]!
    default:
      return labelOf(value) ?? 'None'
  }
}

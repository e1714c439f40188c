/*
 * Keeps the tax lists of the purchase and the selling price in the item editor, and the texts that
 * explain a refusal. `fieldMessages` makes the reactive texts, and its `complain` is handed to
 * `editorTaxes`, which changes the caller's form directly. A refused tax is explained under its
 * own field, while a refused slab goes to the screen as an error.
 */
import { reactive } from 'vue'
import type { Rate } from '@/documents/masters'
import { showForAWhile } from '@/frame/dialogs/passingText'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemForm } from './itemForm'
import type { ItemScreen } from '../itemScreen'
import { slabRefusal, taxRefusal } from './itemTaxes'

export type TaxField = 'purchaseTaxes' | 'salesTaxes'

const messageDuration = 5000

/** Says under a field, for a while, why nothing was added. */
export function fieldMessages() {
  const messages = reactive({ purchaseTaxes: '', salesTaxes: '', attributes: '' })
  const complain = (field: keyof typeof messages, text: string) =>
    showForAWhile(messages, field, text, messageDuration)
  return { messages, complain }
}

/** The taxes of both prices in the item editor, or the slab in their place. */
export function editorTaxes(
  screen: ItemScreen,
  { form, complain }: { form: ItemForm } & Pick<ReturnType<typeof fieldMessages>, 'complain'>,
) {
  const taxesOf = (field: TaxField) => itemDataSvc.getTaxesById(form[field])
  const includesTax = (field: TaxField) =>
    !!(field === 'purchaseTaxes' ? form.bPPTaxInclusive : form.bSPTaxInclusive)

  return {
    taxesOf,
    // One tax of whatever rate is enough; only an empty list beside an inclusive price counts.
    needsTax: (field: TaxField): boolean => !form[field].length && includesTax(field),
    addTax(field: TaxField, tax: Rate): void {
      const refusal = taxRefusal(tax, taxesOf(field), form.salesSlab)
      if (refusal) complain(field, refusal)
      else form[field].push(tax.id)
    },
    removeTax(field: TaxField, tax: Rate): void {
      form[field] = form[field].filter((id) => id !== tax.id)
    },
    allowsSlab(): boolean {
      // Inclusive prices count only for a new item: once `item_id` is set, false is passed on
      // whatever the form says.
      const isInclusive = !form.item_id && (includesTax('purchaseTaxes') || includesTax('salesTaxes'))
      const refusal = slabRefusal(taxesOf('purchaseTaxes'), taxesOf('salesTaxes'), isInclusive)
      if (refusal) screen.showError({ text: refusal })
      return !refusal
    },
  }
}

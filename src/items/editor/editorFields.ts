/*
 * Works out from an item form which fields are shown, how each is labelled and what is still
 * wrong. The chain runs from the kind of goods to the field groups, the flat list of fields and
 * their problems, each step computed from the one before, so a change in the form is followed
 * through to canSubmit. Changes come in through change, which applies the slab rule before it
 * passes them on.
 */
import { computed } from 'vue'
import { kindOfGoods, type GoodsKind } from '@/sharedRules/goodsKinds'
import { rootState } from '@/state/rootState'
import { isRequired, lacksTax, problemsOf } from './itemChecks'
import { fieldGroupsOf, ruleOf, type FieldName, type FieldRule } from './itemFields'
import { itemDataSvc } from '../itemDataSvc'
import { changeField, type ItemForm } from './itemForm'

const taxedPrices: FieldName[] = ['bPPTaxInclusive', 'bSPTaxInclusive']

const stockPrices: FieldName[] = ['purchasePrice', 'mrp', 'sellingPrice']
const ownPrices = 'For new stock: what is there keeps its price, see Stocks below'

/** Each kind of shop has a name of its own for the code of goods. */
const labelOf = (name: FieldName, { label, labels }: FieldRule, kind: GoodsKind): string =>
  (name === 'hsn' && rootState.mergedConfigurationsData?.HSN[rootState.appType as 'retail']) ||
  (labels?.[kind] ?? label)

interface Editor {
  form: ItemForm
  quantityAdvice?: string
  allowsSlab(): boolean
}

/** What the item editor asks, and what is still wrong with the answers. */
export function editorFields({ form, quantityAdvice, allowsSlab }: Editor) {
  const kind = computed(() => kindOfGoods(rootState.appType, form.ItemType))
  const groups = computed(() => fieldGroupsOf(form, kind.value))
  const fields = computed(() => groups.value.flatMap(({ fields }) => fields))
  // Needs the shop's configuration to be loaded, as imeiCount is read without a check.
  const problems = computed(() =>
    problemsOf(form, fields.value, kind.value, rootState.ConfigurationsData!.imeiCount),
  )
  // Goes through the fields of the current groups, so a complaint about a field that this kind of
  // goods does not have blocks nothing. The result keeps the order of the form.
  const redFields = computed(() => {
    const { missing, complaints } = problems.value
    return fields.value.filter((name) => missing.includes(name) || complaints[name])
  })

  // The item as last saved, or undefined for a new one, which has no id yet.
  const stored = () => (form.item_id ? itemDataSvc.getItemByItemId(form.item_id) : undefined)

  return {
    get kind() {
      return kind.value
    },
    get groups() {
      return groups.value
    },
    /** What still keeps the form from being sent, by the names that are shown: it may be out of sight. */
    get redFields(): string[] {
      return redFields.value.map((name) => labelOf(name, ruleOf(name, form), kind.value))
    },
    get lacksTax(): boolean {
      return lacksTax(form, fields.value)
    },
    // Concerns new items only: one marked as having variants needs at least one in its list.
    get lacksVariants(): boolean {
      return !form.item_id && !!form.hasVariants && !form.variants.length
    },
    // Reads its neighbours through `this`, so all three getters have to stay together on one
    // object.
    get canSubmit(): boolean {
      return !redFields.value.length && !this.lacksTax && !this.lacksVariants
    },

    /** All that a template shows of a field. */
    fieldOf(name: FieldName) {
      const rule = ruleOf(name, form)
      const { missing, complaints, advice } = problems.value
      // While a sales slab is set, the two fields for tax-inclusive prices carry a hint to remove
      // it first.
      const isKept = form.salesSlab && taxedPrices.includes(name)
      const hasOwnPrices = !!form.item_id && (form.hasBatchNumber || form.hasVariants)
      // With batches or variants, a price that differs from the stored one is marked as meant for
      // new stock. If the stored mrp is 10, typing 12 brings the advice, and typing 10 again
      // removes it.
      const isNew = hasOwnPrices && stockPrices.includes(name) && form[name] !== stored()?.[name as 'mrp']
      return {
        input: rule.input,
        none: rule.none,
        hint: isKept ? 'Remove slab to adding inclusive tax' : undefined,
        row: {
          displayText: labelOf(name, rule, kind.value),
          disabled: !!rule.isLocked?.(form),
          required: isRequired(rule, form, kind.value),
          missing: missing.includes(name),
          complaint: complaints[name],
          advice: [advice[name], isNew && ownPrices, name === 'quantity' && quantityAdvice]
            .filter(Boolean)
            .join('. '),
        },
      }
    },
    change<Field extends keyof ItemForm>(field: Field, value: ItemForm[Field]): void {
      // A slab that is not allowed becomes undefined, so the attempt also clears one that was set
      // before.
      if (field === 'salesSlab' && !allowsSlab()) value = undefined as ItemForm[Field]
      changeField(form, field, value)
    },
  }
}

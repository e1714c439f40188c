import { reactive } from 'vue'
import type { Attribute } from '@/documents/masters'
import { showPopup, type TitledText } from '@/frame/dialogs/popups'
import { masterOf } from '@/settings/AppSettingDataSvc'
import type { RootState } from '@/state/rootState'
import { createScope, install } from '@/state/scope'
import type { ItemForm } from './itemForm'
import type { ItemScreen } from '../itemScreen'
import { isWholeVariant, variantLineOf, type VariantEntry } from '../variants'

interface Editor extends RootState {
  form: ItemForm
  quantityAdvice?: string
  /** Says under a field, for a while, why nothing was added. */
  complain(field: 'attributes', text: string): void
}

const template = () => import('@/screens/Items/ItemAttributView.vue')

const isAgreed = async (question: TitledText): Promise<boolean> => !!(await showPopup(question))

/** By which attributes a new item varies. */
export function itemVariants(screen: ItemScreen, editor: Editor) {
  const { form } = editor
  const entry: VariantEntry = reactive({ values: {} })

  /** Lines name a value for each attribute: with other attributes they mean nothing. */
  async function clearLines(): Promise<boolean> {
    const question = 'This will clear all the attribute values added for the item , Do you want  to continue?'
    if (form.variants.length && !(await isAgreed({ title: 'Warning', text: question }))) return false
    form.variants = []
    return true
  }

  return {
    get addedAttributes(): Attribute[] {
      return form.attributes.flatMap((id) => masterOf('variant', id) ?? [])
    },
    async addAttribute({ id, name }: Attribute): Promise<void> {
      if (!(await clearLines())) return
      if (form.attributes.includes(id)) editor.complain('attributes', `${name} is already added `)
      else form.attributes.push(id)
    },
    async removeAttribute({ id }: Attribute): Promise<void> {
      if (await clearLines()) form.attributes = form.attributes.filter((other) => other !== id)
    },

    /** What was typed for the next variant is still there; its prices begin as the item's own. */
    openItemAttributeModal(): Promise<void> {
      const { purchasePrice, mrp, sellingPrice } = form
      Object.assign(entry, { purchasePrice, mrp, sellingPrice, quantity: 0 })
      return screen.openDialog(template, variantDialog(screen, editor, entry))
    },
  }
}

export type VariantDialog = ReturnType<typeof variantDialog>

/** The opening stock of each variant. */
function variantDialog(screen: ItemScreen, editor: Editor, newVal: VariantEntry) {
  const { form } = editor
  return install(createScope(editor as Editor & ReturnType<typeof itemVariants>), {
    newVal,
    get canAdd(): boolean {
      return isWholeVariant(newVal, form.attributes, form)
    },
    /** The next one starts with the same prices and quantity. */
    addAttributeField4rItem(): void {
      form.variants.push(variantLineOf(newVal, form.attributes))
      Object.assign(newVal, { values: {}, batchId: undefined, discountId: undefined, expiry: undefined })
    },
    async confirmDeleteAttributes(position: number): Promise<void> {
      if (await isAgreed({ title: 'Confirmation', text: 'Are you sure to delete ? ' }))
        form.variants.splice(position, 1)
    },
    closeitemAttributeModal: () => screen.closeDialog(template),
  })
}

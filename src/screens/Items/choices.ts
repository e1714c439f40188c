import { fieldChoices, type FieldChoice } from '@/items/editor/fieldChoices'
import type { FieldInput } from '@/items/editor/itemFields'
import { fullName } from '@/documents/person'
import { supplierDataSvc } from '@/people/supplierDataSvc'

/** What can be chosen for a field of an item; suppliers stand in a register above the items. */
export const choicesOf = (input: FieldInput): FieldChoice[] | undefined =>
  input === 'suppliers'
    ? supplierDataSvc
        .getSuppliersByName()
        .map((supplier) => ({ value: supplier.person_id, label: fullName(supplier) }))
    : fieldChoices[input]?.()

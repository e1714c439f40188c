import { install } from '@/state/scope'
import { searchFilter } from '@/frame/finding/searchFilter'
import { AppSettingDataSvc } from './AppSettingDataSvc'
import type { Attribute, AttributeValue } from '@/documents/masters'
import { createMasterDialog, isName, type MasterScreen } from './masterDialog'

type Values = Attribute['values']

/**
 * The values with `name` among them, `entry` telling where a new one goes. A removed value of that name comes back
 * under its old id, which stock lines and printed labels still carry. Nothing when the name is in use.
 */
export function withValue(values: Values, name: string, entry = 'new0'): Values | undefined {
  const [id, value] = Object.entries(values).find(([, value]) => value.name === name) ?? []
  if (value && !value.deleted) return undefined
  return { ...values, [id ?? entry]: { name } }
}

export type AttributeScope = ReturnType<typeof attributeDialog>

/** Attributes with their values: "Colour" with "Red" and "Green". */
export function attributeDialog(screen: MasterScreen) {
  const scope = install(
    createMasterDialog(screen, () => ({ name: '', value: '' })),
    {
      attributeValues: [] as string[],
      /** What is being typed beside each attribute, by its id. */
      newValues: {} as Record<number, string>,
      /** The one value that is open for a change. */
      edited: undefined as { attributeId: number; valueId: string; name: string } | undefined,

      get found(): readonly Attribute[] {
        return searchFilter(AppSettingDataSvc.getAllVariant(), scope.searchText.searchObj.searchField)
      },

      /** True when the value is in the list now. */
      addAttributeValues(): boolean {
        const value = scope.form.value.trim()
        const isNew = !scope.attributeValues.includes(value)
        if (isNew) {
          scope.attributeValues.push(value)
          scope.form.value = ''
        } else scope.handleError(`${value} already exist`)
        return isNew
      },
      removeAttributeValues: (position: number) => void scope.attributeValues.splice(position, 1),

      get canAdd(): boolean {
        return isName(scope.form.name) && scope.attributeValues.length > 0
      },
      async add(): Promise<void> {
        // A value that was typed is meant, also when "Add" was not pressed.
        if (isName(scope.form.value) && !scope.addAttributeValues()) return
        const attribute = {
          name: scope.form.name.trim(),
          values: scope.attributeValues.map((name) => ({ name })),
        }
        if (!scope.isNew('variant', attribute)) return
        const create = () => AppSettingDataSvc.createVaraint(attribute)
        if (await scope.send(create, 'Attribute successfully added')) scope.attributeValues = []
      },

      valuesOf: ({ values }: Attribute): [id: string, value: AttributeValue][] =>
        Object.entries(values).filter(([, { deleted }]) => !deleted),

      isEdited: ({ id }: Attribute, valueId: string): boolean =>
        scope.edited?.attributeId === id && scope.edited.valueId === valueId,
      enableAttrEdit({ id, values }: Attribute, valueId: string): void {
        scope.edited = { attributeId: id, valueId, name: values[valueId]!.name }
      },
      closeAttrEdit(): void {
        scope.edited = undefined
      },

      async addNewAttribute(attribute: Attribute): Promise<void> {
        const name = scope.newValues[attribute.id]?.trim()
        if (!name) return
        if (await scope.changeValues(attribute, withValue(attribute.values, name)))
          scope.newValues[attribute.id] = ''
      },
      async editAttribute(attribute: Attribute): Promise<void> {
        const { valueId } = scope.edited!
        const name = scope.edited!.name.trim()
        if (name) await scope.changeValues(attribute, withValue(attribute.values, name, valueId))
      },
      deleteAttribute: (attribute: Attribute, valueId: string): Promise<boolean> =>
        scope.changeValues(attribute, {
          ...attribute.values,
          [valueId]: { ...attribute.values[valueId]!, deleted: 1 },
        }),

      async changeValues(attribute: Attribute, values?: Values): Promise<boolean> {
        scope.closeAttrEdit()
        return !values || scope.send(() => AppSettingDataSvc.updateVariant({ ...attribute, values }))
      },
      deleteVariant({ id }: Attribute): Promise<boolean> {
        scope.closeAttrEdit()
        return scope.send(() => AppSettingDataSvc.deleteVariant({ id }))
      },
    },
  )
  return scope
}

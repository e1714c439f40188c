import { computed, ref } from 'vue'
import { utilsSvc } from '@/frame/utilsSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import type { SettingsDocument } from '@/documents/settingsDocument'
import { readSetting, writeSetting, type SettingPath } from './settingRows'

interface Change {
  field: SettingPath
  value: unknown
}

export type SettingsDraft = ReturnType<typeof installSettingsDraft<RootState>>

export const applyChanges = (settings: SettingsDocument, changes: Change[]): void =>
  changes.forEach(({ field, value }) => writeSetting(settings, field, value))

/**
 * What is typed on a settings page, kept apart from the shop's settings: they can change around it while it waits to be
 * saved, and nobody sells by a setting that was not.
 */
export function installSettingsDraft<S extends RootState>(screen: S) {
  const changes = ref<Change[]>([])
  const draft = computed(() => {
    if (!rootState.ConfigurationsData) return undefined
    const copy = utilsSvc.clone(rootState.ConfigurationsData)
    applyChanges(copy, changes.value)
    return copy
  })
  const scope = install(screen, {
    /** The shop's settings with what has been typed. */
    get draft(): SettingsDocument | undefined {
      return draft.value
    },
    /** What a save would change. */
    get settingsChanges(): Change[] {
      return changes.value.filter(
        ({ field, value }) => readSetting(rootState.ConfigurationsData, field) !== value,
      )
    },

    changeSetting(field: SettingPath, value: unknown): void {
      const others = changes.value.filter((change) => change.field.join() !== field.join())
      changes.value = [...others, { field, value }]
    },
    dropSettingsChanges(): void {
      changes.value = []
    },
  })
  return scope
}

import { createApp, type Component } from 'vue'
import { rootState } from '@/state/rootState'
import type { TemplateSettings } from '@/receipts/records'
import './print.css'

/**
 * Shows a print page whose props are the records in its address. All of it happens before the page counts as loaded,
 * because the shell prints it then.
 */
export function showTemplate(template: Component): void {
  const records = recordsOfAddress(location.search || location.hash)
  const settings = (records.mergedConfigurationsData ?? records.ConfigurationsData) as TemplateSettings
  Object.assign(rootState, { mergedConfigurationsData: settings })
  createApp(template, records).mount(document.body)
}

export const recordsOfAddress = (query: string): Record<string, unknown> =>
  Object.fromEntries([...new URLSearchParams(query.slice(1))].map(([name, text]) => [name, JSON.parse(text)]))

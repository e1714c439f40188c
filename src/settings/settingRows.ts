import { isOn, type OnOff, type SettingsDocument } from '@/documents/settingsDocument'

type FieldOf<Section> = string & keyof NonNullable<Section>

/** Section and field; a few settings lie beside the sections or one step deeper. */
export type SettingPath =
  | { [S in keyof SettingsDocument]-?: readonly [S, FieldOf<SettingsDocument[S]>] }[keyof SettingsDocument]
  | readonly ['ticket_printer']
  | readonly ['tax', 'taxes', string]

export interface SettingChoice {
  text: string
  value: unknown
}

/** One control of a settings page. */
export interface SettingRow {
  kind: 'text' | 'email' | 'password' | 'tel' | 'number' | 'area' | 'choice' | 'radio' | 'check' | 'shown'
  label: string
  /** A control without a field changes nothing. */
  field?: SettingPath
  /** What a "shown" row shows. */
  value?: string
  /** Stands in a line of its own, as text areas and radio buttons do anyway. */
  wide?: boolean
  placeholder?: string
  /** Of what is typed, such as "px". */
  unit?: string
  limit?: number
  choices?: SettingChoice[]
  /** The entry of a choice that stands for no value. */
  none?: string
  /** What a checkbox stores for on and off. */
  stores?: readonly [on: OnOff, off: OnOff]
  /** A text that may not be empty, with what the page says while it is. */
  required?: string | true
  /** What the page says of a text that is no e-mail address. */
  invalid?: string
  /** Why the page cannot be saved with this value. */
  refusal?: (value: string, settings: SettingsDocument) => string | undefined
  /** Runs after each change. */
  changed?: (value: string) => void
}

/** A group of controls, under a heading if it has one. */
export interface SettingGroup {
  heading?: string
  note?: string
  rows: SettingRow[]
}

type Fields = Record<string, unknown>

/** Shops lack sections that came later; they read as not set. */
export function readSetting(settings: SettingsDocument | undefined, field?: SettingPath): unknown {
  return field?.reduce<unknown>((record, name) => (record as Fields | undefined)?.[name], settings)
}

export function writeSetting(settings: SettingsDocument, field: SettingPath, value: unknown): void {
  const sections: string[] = field.slice(0, -1)
  const record = sections.reduce(
    (parent, name) => (parent[name] ??= {}) as Fields,
    settings as object as Fields,
  )
  record[field.at(-1)!] = value
}

const emailAddress = /^[^\s@]+@[^\s@]+$/

/** What the page has to say of a value; true when it is wrong without a message. */
export function complaintAbout(settings: SettingsDocument | undefined, row: SettingRow): string | boolean {
  const value = readSetting(settings, row.field)
  const isEmpty = value === undefined || value === null || value === ''
  if (isEmpty) return row.required ?? false
  return row.kind === 'email' && !emailAddress.test(String(value)) && (row.invalid ?? true)
}

/** Why a page cannot be saved with what this row holds. */
export function refusalOf(settings: SettingsDocument, row: SettingRow): string | undefined {
  const value = readSetting(settings, row.field)
  return value || value === 0 ? row.refusal?.(String(value), settings) : undefined
}

/** What stands at the field: a number of fixed length is not wrong while it is still being typed. */
export function complaintAtField(
  settings: SettingsDocument | undefined,
  row: SettingRow,
): string | undefined {
  const complaint = complaintAbout(settings, row)
  if (complaint || !settings) return complaint === true ? undefined : complaint || undefined
  const isTyped = row.limit && String(readSetting(settings, row.field)).length < row.limit
  return isTyped ? undefined : refusalOf(settings, row)
}

export const isChecked = (settings: SettingsDocument | undefined, row: SettingRow): boolean =>
  isOn(readSetting(settings, row.field) as OnOff)

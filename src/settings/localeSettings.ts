/*
 * Describes the form rows for currency, number format, language and time. Each row pairs a path in
 * the settings with the choices offered for it, and the only logic is one check between two
 * separators and one callback that is passed through to its row.
 */
import type { SettingChoice, SettingGroup } from './settingRows'
import { timeZones } from './timeZones'

/**
 * The key is what the user reads and the value is what is stored: 'Rs' is shown while 'Rs ' with
 * its trailing space is kept. The choices appear in the order written, which holds as long as no
 * key is a whole number, since JavaScript puts such keys first.
 */
const choices = (values: Record<string, string>): SettingChoice[] =>
  Object.entries(values).map(([text, value]) => ({ text, value }))

/**
 * Used both as the text and as the stored value, so rewording an entry changes what is saved.
 */
const dateFormats = ['DD-MM-YYYY', 'YYYY-MM-DD', 'MM-DD-YYYY', 'DD-MM-YY', 'MM-DD-YY', 'YY-MM-DD']

/**
 * A function, not a constant, because the callback differs by caller; it is attached to the date
 * format row and not called here.
 */
export const localeSettings = (dateFormatChanged: (format: string) => void): SettingGroup[] => [
  {
    rows: [
      {
        kind: 'choice',
        label: 'Currency Symbol',
        field: ['currencySymbol', 'value'],
        choices: choices({ Rs: 'Rs ', $: '$ ' }),
      },
      {
        kind: 'check',
        label: 'Right Side',
        field: ['currencySide', 'value'],
        stores: ['currency_side', '0'],
      },
    ],
  },
  {
    heading: 'Number Format',
    rows: [
      {
        kind: 'choice',
        label: 'Thousand Separator',
        field: ['thousandsSeparator', 'value'],
        choices: choices({ ',(comma)': ',', '.(dot)': '.', ':(colun)': ':', '(none)': '' }),
      },
      {
        kind: 'choice',
        label: 'Decimal point',
        field: ['decimalPoint', 'value'],
        choices: choices({ ',(comma)': ',', '.(dot)': '.' }),
        // Compares with the settings handed in along with the value. With '.' as thousand
        // separator the point '.' is refused, since 1.234 could then be read in two ways; ','
        // passes.
        refusal: (point, { thousandsSeparator }) =>
          point === thousandsSeparator?.value
            ? 'Thousand Separator and Decimal point cannot be the same'
            : undefined,
      },
    ],
  },
  {
    heading: 'Language and time',
    rows: [
      {
        kind: 'choice',
        label: 'Language',
        field: ['language', 'value'],
        choices: choices({
          English: 'en',
          Spanish: 'es',
          Dutch: 'nl-BE',
          Chinese: 'zh',
          Russian: 'ru',
          French: 'fr',
          Thai: 'th',
          Turkish: 'tr',
          Indonasian: 'id',
        }),
      },
      { kind: 'choice', label: 'Timezone', field: ['dateTime', 'timezone'], choices: timeZones },
      {
        kind: 'choice',
        label: 'Date/Time Format',
        field: ['dateTime', 'dateformat'],
        choices: dateFormats.map((format) => ({ text: format, value: format })),
        changed: dateFormatChanged,
      },
      {
        kind: 'choice',
        label: 'Time',
        field: ['dateTime', 'timeformat'],
        choices: choices({ 'hh:mm:ss (24h)': 'HH:mm:ss', 'hh:mm:ss am/pm': 'hh:mm:ss a' }),
      },
    ],
  },
]

/*
 * Describes the barcode page as data: one group of rows for the barcode itself and one for the
 * layout of the printed page. A row names its kind, its label and the path of its setting, and
 * rows with choices pair the text on the screen with the value behind it. The save of the settings
 * screen takes groups of this shape, flattens them into rows and checks each row against the
 * draft.
 */
import type { SettingChoice, SettingGroup } from './settingRows'

/**
 * For choices whose value is the text itself: 'EAN8' becomes text 'EAN8' with value 'EAN8'.
 * Rewording such a text therefore changes the value too.
 */
const asShown = (...texts: string[]): SettingChoice[] => texts.map((text) => ({ text, value: text }))

/**
 * Settings hold the values, so their spelling matters, including the capital in 'Category'. The
 * company name has to stay last, because otherRows splits the list before its last entry.
 */
const firstRow: SettingChoice[] = [
  { text: 'Not show', value: 'none' },
  { text: 'Name', value: 'name' },
  { text: 'Category', value: 'Category' },
  { text: 'Cost price', value: 'cost_price' },
  { text: 'Unit price', value: 'unit_price' },
  { text: 'Company Name', value: 'company_name' },
]
const itemCode = { text: 'Item code', value: 'item_code' }
/**
 * Slips the item code in before the company name, which gives seven choices for rows 2 and 3
 * against six for row 1.
 */
const otherRows = [...firstRow.slice(0, -1), itemCode, ...firstRow.slice(-1)]

/**
 * A required row carries its own message or, like the font size, just true. The last row belongs
 * to paperReceipt and not to barcode, so this page touches two sections of the settings.
 */
export const barcodeSettings: SettingGroup[] = [
  {
    rows: [
      {
        kind: 'choice',
        label: 'Barcode-Type',
        field: ['barcode', 'barcodeType'],
        choices: asShown('Code39', 'Code128', 'EAN8', 'EAN13'),
      },
      {
        kind: 'text',
        label: 'Quality (1-100)',
        field: ['barcode', 'barcodeQuality'],
        required: '* Quality is required',
      },
      {
        kind: 'text',
        label: 'Width(px)',
        field: ['barcode', 'barcodeWidth'],
        required: '* Barcode width is required',
      },
      {
        kind: 'text',
        label: 'Height(px)',
        field: ['barcode', 'barcodeHeight'],
        required: '* Barcode Height is required',
      },
      {
        kind: 'choice',
        label: 'Font',
        field: ['barcode', 'barcodeFont'],
        choices: asShown('No label', 'Sans-sherif', 'Arial', 'bold'),
        required: '* Font type is required',
      },
      { kind: 'text', label: 'Font size', field: ['barcode', 'barcodeFontSize'], required: true },
      {
        kind: 'radio',
        label: 'Barcode Content',
        field: ['barcode', 'barcodeContent'],
        choices: [
          { text: 'Item Id/Name', value: 'id' },
          { text: 'UPC/EAN/ISBN', value: 'upc' },
        ],
      },
    ],
  },
  {
    heading: 'Barcode Layout',
    rows: [
      { kind: 'choice', label: 'Row 1', field: ['barcode', 'barcodeFirstRow'], choices: firstRow },
      { kind: 'choice', label: 'Row 2', field: ['barcode', 'barcodeSecondRow'], choices: otherRows },
      { kind: 'choice', label: 'Row 3', field: ['barcode', 'barcodeThirdRow'], choices: otherRows },
      {
        kind: 'text',
        label: 'Number in row',
        field: ['barcode', 'barcodeNumInRow'],
        required: '* Enter the number in rows to be displayed',
      },
      {
        kind: 'text',
        label: 'Display page width',
        field: ['barcode', 'barcodePageWidth'],
        required: '* Page width is required',
      },
      {
        kind: 'text',
        label: 'Display Page Cellspacing',
        field: ['barcode', 'barcodePageCellspacing'],
        unit: 'px',
        required: '* Displsy page cellspacing is required',
      },
      {
        kind: 'check',
        label: 'Generate Barcode If Empty',
        field: ['paperReceipt', 'barcodeGenerateIfEmpty'],
      },
    ],
  },
]

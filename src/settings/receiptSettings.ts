/*
 * Describes the settings page for invoices, receipts and printers as plain data. Each row names a
 * control and the path at which its value is kept, and the array is built once on loading. Paper
 * and soft receipts share one layout and differ only in the section their paths lead to.
 */
import type { SettingGroup, SettingRow } from './settingRows'

/**
 * Field, label and the text for an empty margin. `as const` keeps the field names literal, which
 * the type of a setting path demands.
 */
const margins = [
  ['printTopMargin', 'Margin Top', '* Enter Top Margin'],
  ['printBottomMargin', 'Margin Bottom', '*Enter bottom Margin'],
  ['printLeftMargin', 'Margin Left', '* Enter Left Margin'],
  ['printRightMargin', 'Margin Right', '* Enter Right Margin'],
] as const

/**
 * For 'softReceipt' the first margin becomes the path ['softReceipt', 'printTopMargin']. A margin
 * of 0 does not count as empty.
 */
const layoutOf = (receipt: 'paperReceipt' | 'softReceipt'): SettingRow[] => [
  { kind: 'check', label: 'Print Header', field: [receipt, 'printHeader'] },
  { kind: 'check', label: 'Print Footer', field: [receipt, 'printFooter'] },
  ...margins.map(([name, label, required]): SettingRow => ({
    kind: 'text',
    label,
    field: [receipt, name],
    unit: 'px',
    required,
  })),
]

const noPrinter = [{ text: 'none', value: 'none' }]

/**
 * The words stored for "on" may differ from row to row, because `isOn` accepts any truthy value
 * except '0'.
 */
export const receiptSettings: SettingGroup[] = [
  {
    rows: [
      {
        kind: 'check',
        label: 'Use invoice Template',
        field: ['invoice', 'useInvoiceTemplate'],
        stores: [true, '0'],
        wide: true,
      },
      { kind: 'text', label: 'Default Invoice Comments', field: ['invoice', 'invoiceDefaultComments'] },
      { kind: 'text', label: 'Invoice Email Template', field: ['invoice', 'invoiceEmailMessage'] },
      {
        kind: 'check',
        label: 'Show Taxes',
        field: ['paperReceipt', 'receiptShowTaxes'],
        stores: ['receipt_show_taxes', '0'],
      },
      {
        kind: 'check',
        label: 'Show Total Discount',
        field: ['discount', 'showTotalDiscount'],
        stores: ['show_total_discount', '0'],
      },
      { kind: 'check', label: 'Print Silently', field: ['serverPrinter', 'printSilently'] },
    ],
  },
  { heading: 'Print Receipt Settings', rows: layoutOf('paperReceipt') },
  { heading: 'Soft Receipt Settings', rows: layoutOf('softReceipt') },
  {
    heading: 'Printers',
    rows: [
      { kind: 'choice', label: 'Ticket Printer', field: ['ticket_printer'], choices: noPrinter },
      { kind: 'choice', label: 'Invoice Printer', choices: noPrinter },
      {
        kind: 'check',
        label: 'Print Receipt By Default',
        field: ['serverPrinter', 'printReceiptByDefault'],
        stores: ['1', '0'],
      },
    ],
  },
]

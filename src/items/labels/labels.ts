/*
 * Prints price labels, either for one stock line from a dialog or for many from a list. Both ways
 * need a label design and printing switched on in the settings, turn a stock line into a record
 * with labelOf, check its code, bring it to a printable length with codeOf, repeat the record once
 * for each copy and hand the result to output. The ticks of the list are kept in a set that
 * belongs to the screen, so they last from one opening to the next.
 */
import { computed, markRaw, reactive } from 'vue'
import { configDataSvc } from '@/api/configDataSvc'
import type { Batch } from '@/documents/item'
import { isOn } from '@/documents/settingsDocument'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { labelPageUrl, printHelperSvc } from '@/printing/printHelperSvc'
import type { LabelRequest } from '@/receipts/records'
import { linesInStock } from '@/sharedRules/batchOrder'
import { createScope, install } from '@/state/scope'
import { itemDataSvc } from '../itemDataSvc'
import type { ItemRecord } from '../itemRecords'
import type { ItemScreen } from '../itemScreen'
import { lineName } from '../stock/stockFacts'
import { codeToPrint, complaintAboutCode, isEAN8, notANumber, tooManyDigits } from './labelCodes'
import {
  barcodeSettings,
  copiesOf,
  labelDesign,
  labelOf,
  pricesOnLabel,
  type LabelRecord,
} from './labelRecord'

/** A stock line in the list from which many labels are printed. */
export interface ListedLabel {
  item: ItemRecord
  batch: Batch
  /** What tells it from the item's others. */
  name: string
  /**
   * Starts at one for each piece in stock and can be changed in the list; zero or less keeps a
   * ticked line from being printed.
   */
  copies: number
  isChecked: boolean
}

/** Price labels with a barcode. */
export interface Labels {
  showBarcodeGeneratorPopup(item: ItemRecord, batch: Batch): void
  closeBarcodeParamsModal(): void
  printBarcode(label: LabelRecord): void
  openListOfBarCode(): void
}

declare module '../itemScreen' {
  interface ItemScreen extends Labels {}
}

/**
 * Opening and closing are given this same function, so the dialog to close is known by it.
 */
const labelDialog = () => import('@/screens/Items/barcodeParams.vue')
const listDialog = () => import('@/screens/Items/barcodeList.vue')
const sheetDialog = () => import('@/screens/Common/printSheet.vue')

export type LabelScope = ItemScreen & { label: LabelRecord; elements: { key: string; label: string }[] }
export type LabelListScope = ReturnType<typeof createLabelList>

/** Signs without a text of their own. */
const drawn = ['barcodeImage', 'company', 'space']

const noDesign = 'No Barcode Design Found for Print. Create New Design from Barcode Settings.'
const notEnabled = 'Please Enable Barcode Print from Barcode Settings.'

/** The labels travel in the address of their page; browsers cut longer ones. */
const longestAddress = 1_000_000
/** More never fit in there. */
const mostLabels = 10_000

/** Half a label is none. */
const repeated = <T>(label: T, copies: number): T[] =>
  Array.from({ length: Math.min(copies, mostLabels) }, () => label)

/** A desktop prints; a browser shows the labels, and prints them from there. */
function output(screen: ItemScreen, request: LabelRequest): void {
  // The desktop gets the whole request; the limits below concern the page address alone.
  if (configDataSvc.isAppRunOnNW()) return printHelperSvc.printBarcode(request)
  const close = () => screen.closeDialog(sheetDialog)
  // Cut before the address is built, so that a huge request does not first become a huge text.
  const item = request.item.slice(0, mostLabels)
  const address = labelPageUrl({ ...request, item })
  if (address.length > longestAddress) {
    // Assumes labels of about equal length: if 5000 labels make an address of 2,000,000
    // characters, half of them fit, and the message names 2500.
    const most = Math.floor((item.length * longestAddress) / address.length)
    return screen.showError({
      text: `${request.item.length} labels are too many at once. Please choose ${most} at most`,
    })
  }
  void screen.openDialog(sheetDialog, install(createScope(screen), { title: 'Labels', address, close }))
}

/** Zeros in front belong to a whole EAN-8 code only. */
const codeOf = ({ barcode }: LabelRecord): string =>
  isEAN8(barcode) ? barcode : codeToPrint(String(Number(barcode))) || barcode

export function labels(screen: ItemScreen): Labels {
  /** Stay from one opening of the list to the next. */
  const ticked = new Set<string>()
  return {
    showBarcodeGeneratorPopup(item, batch) {
      const elements = labelDesign()
      if (!elements) return screen.showError({ title: 'Error', text: noDesign })
      const label = labelOf(item, batch)
      if (!label) return screen.showError({ title: 'Error', text: tooLong(item) })
      // The dialog lists just the elements that have a text to show.
      const asked = elements.filter(({ key }) => !drawn.includes(key))
      // Reactive, so that what is typed into the dialog shows at once and is what printBarcode
      // receives.
      const dialog = install(createScope(screen), { label: reactive(label), elements: asked })
      void screen.openDialog(labelDialog, dialog)
    },
    closeBarcodeParamsModal: () => screen.closeDialog(labelDialog),

    printBarcode(label) {
      // The code may have been typed over in the dialog, so it is checked again here.
      const complaint = complaintAboutCode(label.barcode)
      if (complaint) return screen.showError({ text: complaint })
      if (!isOn(barcodeSettings()?.enable))
        return void showPopup({ title: 'Enable Barcode Disabled', text: notEnabled }, popupButtons.close)
      // A copy, so the open dialog keeps the code as it was typed: 00123 stays there while 0000123
      // is printed.
      const printed = { ...label, barcode: codeOf(label) }
      // An empty field, zero or a text that is no number gives one label.
      output(screen, { item: repeated(printed, Number(label.copies) || 1), offset: label.offset })
    },

    openListOfBarCode() {
      if (!labelDesign()) return screen.showError({ title: 'Error', text: noDesign })
      void screen.openDialog(listDialog, createLabelList(screen, ticked))
    },
  }
}

const tooLong = ({ name }: ItemRecord) =>
  `The id of ${name} is too long for a label. Give the item a barcode number.`

/**
 * The item's id is part of the key, so equal stock keys of two items are ticked separately.
 */
const keyOf = ({ item_id }: ItemRecord, { stockKey }: Batch) => `${item_id}/${stockKey}`

/** Only their prices tell the labels of such goods apart. */
const isPlain = ({ hasBatchNumber, hasVariants }: ItemRecord) => !hasBatchNumber && !hasVariants

function labelledLines(item: ItemRecord): Batch[] {
  const { batches = [] } = itemDataSvc.getBatchesByItemId(item.item_id) ?? {}
  // Goods with batches or variants keep all their lines, sold out or not, since each has a name of
  // its own. A single line needs no telling apart.
  if (!isPlain(item) || batches.length < 2) return batches
  const inStock = linesInStock(batches)
  const prices = inStock.map(pricesOnLabel)
  // Keeps the first line of each price text: for 120, 120, 130 the first and third stay. Ticking
  // one entry thus stands for all stock at that price.
  return inStock.filter((_, at) => prices.indexOf(prices[at]!) === at)
}

/** One entry for each stock line of the items that the screen lists. */
function createLabelList(screen: ItemScreen, ticked: Set<string>) {
  // Each entry is watched, the long list of them is not.
  const entries = markRaw(
    screen.foundItems.flatMap((item) =>
      labelledLines(item).map((batch, _, { length }): ListedLabel =>
        reactive({
          item,
          batch,
          name: isPlain(item) ? (length > 1 ? pricesOnLabel(batch) : '') : lineName(batch),
          copies: copiesOf(batch),
          isChecked: ticked.has(keyOf(item, batch)),
        }),
      ),
    ),
  )
  // Follows the ticks because each entry is reactive, even though the list around them is not.
  const checked = computed(() => entries.filter(({ isChecked }) => isChecked))
  const scope = install(createScope(screen), {
    searchBarcode: '',
    entries,
    get checked() {
      return checked.value
    },
    /** All, or those that the search shows. */
    mappedToggelValue(isChecked: boolean, shown: readonly ListedLabel[] = entries): void {
      // Entries outside the shown ones keep their ticks, so several searches can add up to one
      // choice.
      for (const entry of shown) entry.isChecked = isChecked
    },
    close(): void {
      // Starts from nothing, so lines that were unticked, or are not in this list, are forgotten.
      ticked.clear()
      for (const { item, batch } of scope.checked) ticked.add(keyOf(item, batch))
      screen.closeDialog(listDialog)
    },

    async printMultiBarcode(): Promise<void> {
      const chosen = scope.checked.filter(({ copies }) => copies > 0)
      // Labels are made now and not when the list opens. An item without a code stays in as a
      // record with no label, so that the refusal can name it.
      const records = chosen.map(({ item, batch, copies }) => ({ copies, item, label: labelOf(item, batch) }))
      const refusal = refusalOf(records)
      // Does not stop the printing: the labels that are in order go on.
      if (refusal) screen.showError({ text: refusal })
      // Returns before the list is closed, so the ticks and copies are still there once printing
      // is switched on.
      if (!isOn(barcodeSettings()?.enable))
        return void showPopup({ title: 'Barcode Prnit Disabled', text: notEnabled }, popupButtons.close)
      // Collected before the question below, so clearing the ticks does not change what is
      // printed.
      const item = records.flatMap(({ label, copies }) =>
        label && !complaintAboutCode(label.barcode)
          ? repeated({ ...label, barcode: codeOf(label) }, copies)
          : [],
      )
      const question = 'Do you want to uncheck all  selected checkbox after print?'
      // Has to come before close, which stores the ticks as they are at that moment.
      if (await showPopup({ title: 'Message', text: question }, noOrYes)) scope.mappedToggelValue(false)
      scope.close()
      // Nothing is opened when each chosen line was refused or none was chosen.
      if (item.length) output(screen, { item, bulkBarcode: true })
    },
  })
  return scope
}

const noOrYes = [
  { text: 'NO', answer: false },
  { text: 'YES', answer: true, isMain: true },
]

/** All that cannot be printed, in one message. */
function refusalOf(records: { item: ItemRecord; label?: LabelRecord }[]): string {
  // Picks the codes with exactly this complaint, so a code is listed under one heading only.
  // Records without a label are passed over here and named at the end.
  const codesWith = (complaint: string) =>
    records.flatMap(({ label }) =>
      label && complaintAboutCode(label.barcode) === complaint ? label.barcode : [],
    )
  const invalid = codesWith(notANumber)
  const long = codesWith(tooManyDigits)
  // An empty list gives 0 and a record with a label gives false; both are filtered out. With
  // nothing to refuse the text is empty, and no error is shown.
  return [
    invalid.length && `${notANumber} (${invalid.join(',')}) `,
    long.length && `${tooManyDigits} : (${long.join(',')})`,
    ...records.map(({ item, label }) => !label && tooLong(item)),
  ]
    .filter(Boolean)
    .join('\n')
}

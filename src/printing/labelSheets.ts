import { isOn } from '@/documents/settingsDocument'
import type { BarcodeSettings, Label } from '@/receipts/records'

const a4 = { width: 210, height: 297 }

/** How many labels of a size fit between equal edges. */
const fitting = (length: number, edge: number, size: number, gap: number) =>
  Math.max(1, Math.floor((length - 2 * edge + gap) / (size + gap)))

/**
 * The labels of each A4 sheet, with empty places first where a sheet that was begun is used up. A roll has no sheets:
 * everything follows on one.
 */
export function labelSheets(
  labels: Label[],
  settings: BarcodeSettings,
  offset: number,
): (Label | undefined)[][] {
  if (!isOn(settings.a4)) return [labels]
  const { width, height, a4Left, a4Top, marginRight, marginBottom } = settings
  const perSheet =
    fitting(a4.width, Number(a4Left), Number(width), Number(marginRight)) *
    fitting(a4.height, Number(a4Top), Number(height), Number(marginBottom))
  const places = [...Array<undefined>(offset % perSheet).fill(undefined), ...labels]
  return Array.from({ length: Math.ceil(places.length / perSheet) }, (_, sheet) =>
    places.slice(sheet * perSheet, (sheet + 1) * perSheet),
  )
}

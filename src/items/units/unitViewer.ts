import { markup, type Markup } from '@/frame/writing/markup'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'

/** Shows all IMEI numbers of one unit. */
export async function showNumbersOfUnit(imeiNumbers: readonly string[], name: string): Promise<void> {
  const rows = imeiNumbers.map((imei, place) => markup`<br>IMEI ${place + 1}: ${imei}`)
  const text = rows.reduce<Markup>((all, row) => markup`${all}${row}`, markup`<b>${name}</b>`)
  await showPopup({ title: 'Unique Details', text }, popupButtons.close)
}

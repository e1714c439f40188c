/** In the order in which they opened. Their order in the page is another: an open one cannot be moved. */
const openDialogs = new Set<HTMLDialogElement>()

export const topDialog = (): HTMLDialogElement | undefined => [...openDialogs].at(-1)

/** What people call the form before them. */
export const titleInFront = (): string =>
  (topDialog() ?? document).querySelector('h1, h2')?.textContent.trim() ?? ''

/** Shown anew, it comes to the top. */
export function openDialog(dialog: HTMLDialogElement): void {
  openDialogs.delete(dialog)
  openDialogs.add(dialog)
  dialog.showModal()
}

export function closeDialog(dialog: HTMLDialogElement): void {
  openDialogs.delete(dialog)
  dialog.close()
}

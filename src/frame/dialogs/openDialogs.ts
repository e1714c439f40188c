/** In the order in which they opened. Their order in the page is another: an open one cannot be moved. */
const openDialogs = new Set<HTMLDialogElement>()

export const topDialog = (): HTMLDialogElement | undefined => [...openDialogs].at(-1)

/** What people call the form before them; questions about it have titles of their own. */
export function titleInFront(): string {
  const form = [...openDialogs].findLast((dialog) => dialog.matches('.modal')) ?? document
  return form.querySelector('h1, h2')?.textContent.trim() ?? ''
}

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

/** In the order in which they opened. Their order in the page is another: an open one cannot be moved. */
const openDialogs: HTMLDialogElement[] = []

export const topDialog = (): HTMLDialogElement | undefined => openDialogs.at(-1)

export const dialogOpened = (dialog: HTMLDialogElement): void => void openDialogs.push(dialog)

export function dialogClosed(dialog: HTMLDialogElement): void {
  const place = openDialogs.indexOf(dialog)
  if (place >= 0) openDialogs.splice(place, 1)
}

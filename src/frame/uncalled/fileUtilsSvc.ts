/**
 * Turns picture files into text and back, by way of data URLs and a canvas. Reading goes through a
 * `FileReader` wrapped in a promise, which rejects with the reader's error; scaling goes through
 * one drawing helper that both canvas methods share.
 */
const dataAddress = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })

type Picture = HTMLImageElement | ImageBitmap

function drawn(canvas: HTMLCanvasElement, picture: Picture, scaleFactor: number): HTMLCanvasElement {
  // Setting the size wipes a canvas, so it has to come before drawing.
  canvas.width = picture.width * scaleFactor
  canvas.height = picture.height * scaleFactor
  canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}

/** Pictures of items, scaled and turned into text. */
export const fileUtilsSvc = {
  async compressImage(file: Blob, scaleFactor: number): Promise<string> {
    const canvas = document.createElement('canvas')
    return drawn(canvas, await createImageBitmap(file), scaleFactor).toDataURL('image/png')
  },
  getImageForCanvas: dataAddress,
  drawImageOnCanvas: (canvas: HTMLCanvasElement, picture: Picture, scaleFactor: number): string =>
    drawn(canvas, picture, scaleFactor).toDataURL('image/jpeg'),

  /** Without the "data:image/png;base64," in front. */
  getNormalizedImageBase64: (text: string): string => text.replace(/^data:image\/\w+;base64,/, ''),
  async encodeToBase64(path: string): Promise<string> {
    const address = await dataAddress(await globalThis.desktopShell!.files.read(path))
    // In "data:image/png;base64,iVBO" the comma is at 21, so the text from 22 on, "iVBO", is left.
    return address.slice(address.indexOf(',') + 1)
  },
  // `atob` gives one character per byte, with codes from 0 to 255.
  decodeFromBase64: (text: string): Uint8Array =>
    Uint8Array.from(atob(text), (character) => character.charCodeAt(0)),
}

/** Cannot be typed, so that nothing is found across the border of two texts. */
const border = '\0'

/** Many thousand texts to be searched at each key press: as one long text that takes a tenth of the time. */
export class JoinedTexts {
  private readonly whole: string
  /** Where each text begins, and where the last one ends. */
  private readonly starts: Uint32Array

  constructor(texts: readonly string[]) {
    this.whole = texts.join(border)
    this.starts = new Uint32Array(texts.length + 1)
    texts.forEach((text, place) => {
      this.starts[place + 1] = this.starts[place]! + text.length + border.length
    })
  }

  /** For the place of each text a 1 where the wanted one, which is not empty, occurs in it. */
  find(wanted: string): Uint8Array {
    const { whole, starts } = this
    const found = new Uint8Array(starts.length - 1)
    let place = 0
    for (let at = whole.indexOf(wanted); at >= 0; at = whole.indexOf(wanted, starts[place])) {
      while (starts[place + 1]! <= at) place++
      found[place++] = 1
    }
    return found
  }
}

/** What spreadsheets take for a formula and carry out, with the apostrophes that keep them from it. */
const formula = /^'*[=+\-@\t\r\n]/
const plainNumber = /^[+-]?[\d,]*\.?\d+%?$/

/** A customer may be named `=HYPERLINK(…)`: an apostrophe in front makes it a text again. */
export const harmlessCell = (text: string): string =>
  formula.test(text) && !plainNumber.test(text) ? `'${text}` : text

export const textOfCell = (cell: string): string =>
  cell.startsWith("'") && formula.test(cell) ? cell.slice(1) : cell

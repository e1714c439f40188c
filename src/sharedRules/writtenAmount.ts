/** How a shop writes figures: the part of its settings that says so. */
export interface WayOfWriting {
  thousandsSeparator?: { value: string }
  decimalPoint?: { value: string }
  currencySymbol?: { value: string }
  currencySide?: { value: number | string }
}

/** The shop's separators in a plain figure such as "-1234.5". */
export function separated(figure: string, { thousandsSeparator, decimalPoint }: WayOfWriting = {}): string {
  const [whole = '', decimals] = figure.split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, () => thousandsSeparator?.value ?? ',')
  return decimals === undefined ? grouped : `${grouped}${decimalPoint?.value ?? '.'}${decimals}`
}

/** Always two decimals, halves toward positive infinity. */
export const writtenAmount = (value: number, way?: WayOfWriting): string =>
  separated((Number.isFinite(value) ? Math.round(value * 100) / 100 + 0 : 0).toFixed(2), way)

/** With the currency symbol, which brings its own blank. */
export function writtenMoney(value: number, way: WayOfWriting = {}): string {
  const symbol = way.currencySymbol?.value ?? ''
  const amount = writtenAmount(value, way)
  return Number(way.currencySide?.value ?? 0) === 0 ? symbol + amount : amount + symbol
}

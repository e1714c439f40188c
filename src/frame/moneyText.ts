import { rootState } from '@/state/rootState'

/** The shop's separators in a plain figure such as "-1234.5". */
function separated(figure: string): string {
  const { thousandsSeparator, decimalPoint } = rootState.mergedConfigurationsData ?? {}
  const [whole = '', decimals] = figure.split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, () => thousandsSeparator?.value ?? ',')
  return decimals === undefined ? grouped : `${grouped}${decimalPoint?.value ?? '.'}${decimals}`
}

/** An amount in the shop's way of writing: always two decimals, halves toward positive infinity. */
export const amountText = (value: number): string =>
  separated((Number.isFinite(value) ? Math.round(value * 100) / 100 + 0 : 0).toFixed(2))

/** A quantity in the shop's way of writing: with the decimals it has, three at most. */
export const figureText = (value: number): string => separated(String(Math.round(value * 1000) / 1000 + 0))

/** With the currency symbol, which brings its own blank. */
export function moneyText(value: number): string {
  const { currencySymbol, currencySide } = rootState.mergedConfigurationsData ?? {}
  const symbol = currencySymbol?.value ?? ''
  return Number(currencySide?.value ?? 0) === 0 ? symbol + amountText(value) : amountText(value) + symbol
}

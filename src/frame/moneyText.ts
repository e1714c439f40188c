import { rootState } from '@/state/rootState'

/** A figure in the shop's way of writing: always two decimals, halves toward positive infinity. */
export function amountText(value: number): string {
  const { thousandsSeparator, decimalPoint } = rootState.mergedConfigurationsData ?? {}
  const rounded = Number.isFinite(value) ? Math.round(value * 100) / 100 + 0 : 0
  const [whole = '', decimals] = rounded.toFixed(2).split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, () => thousandsSeparator?.value ?? ',')
  return `${grouped}${decimalPoint?.value ?? '.'}${decimals}`
}

/** With the currency symbol, which brings its own blank. */
export function moneyText(value: number): string {
  const { currencySymbol, currencySide } = rootState.mergedConfigurationsData ?? {}
  const symbol = currencySymbol?.value ?? ''
  return Number(currencySide?.value ?? 0) === 0 ? symbol + amountText(value) : amountText(value) + symbol
}

import { rootState } from '@/state/rootState'
import { separated, writtenAmount, writtenMoney } from '@/sharedRules/writtenAmount'

/** An amount in the shop's way of writing: always two decimals, halves toward positive infinity. */
export const amountText = (value: number): string => writtenAmount(value, rootState.mergedConfigurationsData)

/** A quantity in the shop's way of writing: with the decimals it has, three at most. A cleared field counts as 0. */
export const figureText = (value: number | undefined): string =>
  separated(String(Math.round((value || 0) * 1000) / 1000 + 0), rootState.mergedConfigurationsData)

/** With the currency symbol, which brings its own blank. */
export const moneyText = (value: number): string => writtenMoney(value, rootState.mergedConfigurationsData)

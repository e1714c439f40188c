import { amountText } from '@/frame/writing/moneyText'

/** Kits are priced in rupees whatever the shop's currency symbol is. */
export const rupees = (amount: number): string => `₹${amountText(amount)}`

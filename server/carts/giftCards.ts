import type { LoyaltyCard } from '@/documents/loyalty'
import type { Payment } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Lookup } from '../storage/lookup'

export const giftCardPayment = 'Gift Card'

const byNumber: Lookup<LoyaltyCard> = {
  type: 'customersLoyality_',
  keysOf: ({ customersLoyality_number }) => [customersLoyality_number],
}

export const findCard = async ({ maindb }: Shop, number: string): Promise<LoyaltyCard | undefined> =>
  (await maindb.find(byNumber, number))[0]

export async function giftCard(shop: Shop, number: string): Promise<LoyaltyCard> {
  const card = await findCard(shop, number)
  if (!card) throw new Refusal(`There is no gift card ${number}`)
  return card
}

/** The one that was paid with: its number may have changed since, or belong to another card. */
const cardOf = (shop: Shop, { card_id, ref_no }: Payment): Promise<LoyaltyCard | undefined> =>
  card_id ? shop.maindb.get<LoyaltyCard>(`customersLoyality_${card_id}`) : findCard(shop, ref_no!)

/** `before` is what the sale took off it when it was stored first: an edit gives that back. */
export function checkCover({ value }: LoyaltyCard, amount: number, before = 0): void {
  const left = money(Number(value) + before)
  if (money(amount) > left) throw new Refusal(`There is only ${left.toFixed(2)} on this gift card`)
}

/** Whatever way a payment came in, money on a card is only there with the card. */
function checkNamesCard(payments: Payment[]): void {
  if (payments.some(({ payment_type, ref_no }) => payment_type === giftCardPayment && !ref_no))
    throw new Refusal('Please enter the number of the gift card')
}

const paidWithCard = (payments: Payment[]) =>
  payments.find(({ payment_type, ref_no }) => payment_type === giftCardPayment && ref_no)

const changeValue = (shop: Shop, card: LoyaltyCard, amount: number) =>
  shop.maindb.save({
    ...card,
    value: (Number(card.value) + amount).toFixed(2),
    record_time: String(Date.now()),
  })

/** What these payments took off the card. */
export async function takenOff(shop: Shop, card: LoyaltyCard, payments: Payment[] = []): Promise<number> {
  const payment = paidWithCard(payments)
  return payment && (await cardOf(shop, payment))?._id === card._id ? payment.payment_amount : 0
}

/**
 * Takes what was paid with a gift card off it, and tells what is left. The payment names the card. `before` are those of
 * the stored sale that is edited.
 */
export async function useGiftCard(
  shop: Shop,
  payments: Payment[],
  before: Payment[] = [],
): Promise<number | undefined> {
  checkNamesCard(payments)
  const payment = paidWithCard(payments)
  if (!payment) return undefined
  const card = await cardOf(shop, payment)
  if (!card) {
    // Nothing was put back on a card that is gone: what it had paid is paid.
    const paid = paidWithCard(before)
    if (paid?.ref_no === payment.ref_no && payment.payment_amount <= paid!.payment_amount) return undefined
    throw new Refusal(`There is no gift card ${payment.ref_no}`)
  }
  checkCover(card, payment.payment_amount)
  changeValue(shop, card, -payment.payment_amount)
  return money(Number(card.value) - payment.payment_amount)
}

/** Puts it back, unless the card is gone. */
export async function refillGiftCard(shop: Shop, payments: Payment[]): Promise<void> {
  const payment = paidWithCard(payments)
  const card = payment && (await cardOf(shop, payment))
  if (card) changeValue(shop, card, payment.payment_amount)
}

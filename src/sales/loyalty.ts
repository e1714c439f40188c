import { inBackground } from '@/api/inBackground'
import { loyalityServerApis, type CardsOfCustomer } from '@/api/loyaltyCardsServerApis'
import type { LoyaltyCard } from '@/documents/loyalty'
import type { Payment } from '@/documents/trade'
import { money } from '@/sharedRules/roundOff'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { salesDataSvc } from './salesDataSvc'
import { paidBefore } from './currentSale'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends Loyalty {}
}

/** What the sale's customer has on loyalty cards, and paying with one: those are the shop's gift cards, too. */
export interface Loyalty {
  payType: { type: string }
  customersLoyalityOfCustomer: LoyaltyCard[]
  /** On the first card, with what this sale earns and takes off it; none without a card. */
  readonly newLoyaltyBalance?: number

  /** Asked once for each customer: the till asks for the sale after every line. */
  getLoyaltyCards(customerId?: string): Promise<void>
  customersLoyality4CustomerSuccess(reply: CardsOfCustomer): void

  /** The number of the card that pays, and what is taken off it. */
  customersLoyalitynum: string
  amtTobeRedeemed?: number
  opencustomersLoyalityforCustomer(): Promise<void>
  closecustomersLoyalityforCustomer(): void
  /** Whoever brings a card need not be its holder. */
  chooseGiftCard(number: string): void
  redeemGiftCard(): void
}

export function loyalty(scope: SaleScreen): Loyalty {
  const dialog = screenDialog(() => import('@/screens/Sales/giftcardsforcustomer.vue'), scope)
  let askedFor = ''
  let tried: { bill: string; amount: number } | undefined
  const billText = () => `${scope.sale.total} ${scope.sale.amount_due}`

  /** What this sale has not taken off it yet. */
  function leftOn({ customersLoyality_id, customersLoyality_number, value }: LoyaltyCard): number {
    const isSame = ({ card_id, ref_no }: Payment) =>
      card_id ? card_id === customersLoyality_id : ref_no === customersLoyality_number
    const takenBy = (payment?: Payment) => (payment && isSame(payment) ? payment.payment_amount : 0)
    const paid = scope.sale.payments?.find(({ payment_type }) => payment_type === scope.payType.type)
    return money(Number(value) + takenBy(paidBefore(scope.payType.type)) - takenBy(paid))
  }

  return {
    payType: { type: 'Gift Card' },
    customersLoyalityOfCustomer: [],
    get newLoyaltyBalance() {
      const [card] = scope.customersLoyalityOfCustomer
      if (!card) return undefined
      return money(leftOn(card) + (scope.serverSalesDataClone.loyaltyAmt4sale ?? 0))
    },

    async getLoyaltyCards(customer_id = '') {
      if (customer_id === askedFor) return
      askedFor = customer_id
      scope.customersLoyalityOfCustomer = []
      if (!customer_id) return
      try {
        const ask = () => loyalityServerApis.customersLoyalityForCustomer({ customer_id })
        const reply = await salesDataSvc.inTurn(() => inBackground(ask))
        if (askedFor === customer_id) scope.customersLoyality4CustomerSuccess(reply)
      } catch {
        // The sale goes on without them.
      }
    },
    customersLoyality4CustomerSuccess({ customersLoyality = [] }) {
      scope.customersLoyalityOfCustomer = customersLoyality
    },

    customersLoyalitynum: '',
    amtTobeRedeemed: undefined,
    opencustomersLoyalityforCustomer() {
      const [card] = scope.customersLoyalityOfCustomer
      scope.chooseGiftCard(scope.customersLoyalitynum || (card?.customersLoyality_number ?? ''))
      // Nothing was paid since: the card was refused, and its amount can be corrected.
      if (tried?.bill === billText()) scope.amtTobeRedeemed = tried.amount
      return dialog.open()
    },
    closecustomersLoyalityforCustomer: () => void dialog.close(),
    chooseGiftCard(number) {
      const known = scope.customersLoyalityOfCustomer.find((card) => card.customersLoyality_number === number)
      scope.customersLoyalitynum = number
      scope.amtTobeRedeemed = Math.min(scope.sale.amount_due ?? 0, known ? leftOn(known) : Infinity)
    },
    redeemGiftCard() {
      const { payment_type, customersLoyalitynum: number, amtTobeRedeemed: amount = 0 } = scope
      tried = { bill: billText(), amount }
      scope.closecustomersLoyalityforCustomer()
      scope.addPayment(scope.payType.type, amount, number, amount)
      // What is still due is paid in the way that was chosen for it.
      scope.payment_type = payment_type
    },
  }
}

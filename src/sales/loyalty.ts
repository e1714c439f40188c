import { inBackground } from '@/api/inBackground'
import { loyalityServerApis } from '@/api/loyalityServerApis'
import type { LoyaltyCard } from '@/documents/loyalty'
import { screenDialog } from '@/frame/screenDialog'
import { salesDataSvc } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

declare module './saleScreen' {
  interface SaleScreen extends Loyalty {}
}

/** What the sale's customer has on loyalty cards. */
export interface Loyalty {
  customersLoyalityOfCustomer: LoyaltyCard[]
  /** On the first card, with what this sale earns; none without a card. */
  readonly newLoyaltyBalance?: number

  /** Asked once for each customer: the till asks for the sale after every line. */
  getLoyaltyCards(customerId?: string): Promise<void>
  opencustomersLoyalityforCustomer(): Promise<void>
  closecustomersLoyalityforCustomer(): void
}

export function loyalty(scope: SaleScreen): Loyalty {
  const dialog = screenDialog('Sales/giftcardsforcustomer', scope)
  let askedFor = ''

  return {
    customersLoyalityOfCustomer: [],
    get newLoyaltyBalance() {
      const [card] = scope.customersLoyalityOfCustomer
      return card && Number(card.value) + (scope.serverSalesDataClone.loyaltyAmt4sale ?? 0)
    },

    async getLoyaltyCards(customer_id = '') {
      if (customer_id === askedFor) return
      askedFor = customer_id
      scope.customersLoyalityOfCustomer = []
      if (!customer_id) return
      try {
        const ask = () => loyalityServerApis.customersLoyalityForCustomer({ customer_id })
        const { customersLoyality = [] } = await salesDataSvc.inTurn(() => inBackground(ask))
        if (askedFor === customer_id) scope.customersLoyalityOfCustomer = customersLoyality
      } catch {
        // The sale goes on without them.
      }
    },
    opencustomersLoyalityforCustomer: () => dialog.open(),
    closecustomersLoyalityforCustomer: () => void dialog.close(),
  }
}

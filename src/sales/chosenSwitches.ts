import { salesDataSvc, type CurrentSale } from './salesDataSvc'
import type { SaleScreen } from './saleScreen'

/** What is chosen about a sale with one tap, and sent at once. */
const unanswered = { bLocalTax: 0, print_after_sale: 0 }
type Switch = keyof typeof unanswered

/** Until the server has heard of the last choice, its answers tell of an earlier one. */
export function keepChoices(shown: CurrentSale, now: CurrentSale): void {
  for (const name of Object.keys(unanswered) as Switch[]) if (unanswered[name]) now[name] = shown[name]
}

export async function choose(
  scope: SaleScreen,
  name: Switch,
  isOn: boolean,
  send: () => Promise<unknown>,
): Promise<void> {
  const isSame = salesDataSvc.sameCart()
  scope.sale[name] = isOn
  unanswered[name] += 1
  try {
    await salesDataSvc.inTurn(async () => isSame() && send())
  } catch (error) {
    if (isSame()) scope.sale[name] = !isOn
    scope.handleError(error)
  } finally {
    unanswered[name] -= 1
  }
}

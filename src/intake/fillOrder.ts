import type { CommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import type { OrderKind } from '@/sales/cartUse'
import { useCartFor } from '@/sales/openCart'

/** Opens the till for somebody's order. What is in the cart goes along, unless it is somebody else's. */
export async function fillOrder(scope: CommonToolkit, kind: OrderKind, customer_id: string): Promise<void> {
  try {
    if (await useCartFor({ is: 'order', kind, customer_id })) await go('app.sales')
  } catch (error) {
    scope.handleError(error)
  }
}

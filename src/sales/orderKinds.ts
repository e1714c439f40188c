import { homeDeliveryServerApis } from '@/api/homeDeliveryServerApis'
import { salesServerApis, type SaleId, type SaleReply } from '@/api/salesServerApis'
import { saloonServerApis } from '@/api/saloonServerApis'
import type { SaleState } from '@/documents/openSale'
import type { StateName } from '@/frame/navigation/navigationStates'
import { cartUse, type CartUse } from './cartUse'

type OrderBill = Extract<CartUse, { is: 'orderBill' }>

interface Kind {
  /** Where whoever bills them goes on with the next one. */
  list?: StateName
  /** Asks for one, and rejects when it is closed. */
  load(order: { sale_id: SaleId }): Promise<unknown>
  /** Others may change it while its bill is open. */
  openAgain?(order: { suspended_sale_id: SaleId }): Promise<SaleReply>
}

const kinds: Record<OrderBill['kind'], Kind> = {
  counterOrder: { list: 'app.counterPayment', load: salesServerApis.unsuspendCounterOrderApi },
  homeDelivery: {
    list: 'app.homeDeliveryRetail',
    load: homeDeliveryServerApis.loadDeliveryItemsBeforeCheckOutApi,
  },
  appointment: { load: saloonServerApis.getAppointmentById, openAgain: salesServerApis.unSuspendSalesApi },
}

/** Where the next one is found when this one is finished. */
export function listOf(use: CartUse): StateName | undefined {
  if (use.is === 'finished') return listOf(use.last)
  if (use.is === 'storedSale') return use.sale.report ?? 'app.saledetailedrep'
  return use.is === 'orderBill' ? kinds[use.kind].list : undefined
}

/** The order whose bill is the open sale. */
export interface BilledOrder {
  /** Asks for it, and rejects when it is closed. */
  load(): Promise<unknown>
  /** Of one that others may change meanwhile: its bill as it was opened, and how it is opened again. */
  bill?: { opened: SaleState; openAgain(): Promise<SaleReply>; screen: StateName }
}

export function orderOfBill(): BilledOrder | undefined {
  const use = cartUse()
  if (use.is !== 'orderBill') return undefined
  const { sale_id, opened } = use
  const { load, openAgain } = kinds[use.kind]
  return {
    load: () => load({ sale_id }),
    bill: openAgain &&
      opened && {
        opened,
        openAgain: () => openedAnew(use, () => openAgain({ suspended_sale_id: sale_id })),
        screen: 'app.cart',
      },
  }
}

/** The bill of the same order, as others have made it. */
export async function openedAnew(use: CartUse, load: () => Promise<SaleReply>): Promise<SaleReply> {
  const sale = await load()
  if (typeof sale === 'object') use.opened = structuredClone(sale)
  return sale
}

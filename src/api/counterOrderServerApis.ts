import type { SaleId } from './salesServerApis'
import { endpoint, restClient } from './restClient'

export const counterOrderServerApis = restClient('text', {
  deleteCounterOrderApi: endpoint<{ sale_id: SaleId }>('GET', 'counterOrders/deleteOrderRestApi', {
    once: 'form',
  }),
})

/*
 * Declares two GET calls that send a `sale_id`; the reply of the first may come without `data`, so
 * callers have to check for it.
 */
import type { SaleState } from '@/documents/openSale'
import type { SaleId } from './salesServerApis'
import { endpoint, restClient } from './restClient'

export const homeDeliveryServerApis = restClient('text', {
  loadDeliveryItemsBeforeCheckOutApi: endpoint<{ sale_id: SaleId }, { data?: SaleState }>(
    'GET',
    'sales/unsuspendDeliveryRestApi',
    { once: 'cart' },
  ),
  deleteHomeDeliveryApi: endpoint<{ sale_id: SaleId }>('GET', 'homedelivery/deleteHomeDeliveryRestApi', {
    once: 'form',
  }),
})

import type { LoyaltyRules } from '@/documents/loyalty'
import { endpointWithReply, restClient } from './restClient'

/** The rules by which customers get points. */
export const loyaltyServerApis = restClient('reply', {
  saveLoyaltyApi: endpointWithReply<LoyaltyRules>('POST', 'loyalty/save'),
})

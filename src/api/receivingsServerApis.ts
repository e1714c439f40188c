import { endpoint, restClient } from './restClient'

/** Purchases in progress and stored ones. */
export const receivingsServerApis = restClient('errorOrText', {
  completeReturn: endpoint<object>('POST', 'receivings/completeReturn'),
})

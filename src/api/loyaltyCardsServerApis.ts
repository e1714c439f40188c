/*
 * Describes to `restClient` how loyalty cards are saved, deleted and looked up; saving counts as a
 * form, so the same card sent again before an answer keeps its request id.
 */
import type { LoyaltyCard } from '@/documents/loyalty'
import { endpoint, restClient } from './restClient'

export interface CardsOfCustomer {
  /** Missing when the customer has none. */
  customersLoyality?: LoyaltyCard[]
}

/**
 * Both lookup members below use this one entry, so a change here reaches both.
 */
const cardsOfCustomer = endpoint<{ customer_id: string }, CardsOfCustomer>(
  'GET',
  'customersLoyality/customersLoyalityValue',
)

/** The loyalty cards. */
export const loyalityServerApis = restClient('errorOrText', {
  saveGiftApi: endpoint<LoyaltyCard, { message: string }>(
    'POST',
    'customersLoyality/createOrUpdateCustomersLoyality',
    { once: 'form', named: 'The card' },
  ),
  deletecustomersLoyalityApi: endpoint<Pick<LoyaltyCard, 'customersLoyality_id'>, { message: string }>(
    'GET',
    'customersLoyality/delete',
  ),
  customersLoyalityForCustomer: cardsOfCustomer,
  customersLoyalityValueApi: cardsOfCustomer,
})

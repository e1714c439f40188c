/*
 * Gives the card screens their list, single cards by `_id` and a blank card to start from, while
 * saves and deletions go to the server API.
 */
import { loyalityServerApis } from '@/api/loyaltyCardsServerApis'
import { spareNumbers, type LoyaltyCard } from '@/documents/loyalty'
import { crmDocument, crmDocuments } from '../crmDocuments'

/** A card that is not saved yet. */
const customersLoyalityDataStructure = (): Omit<LoyaltyCard, '_id'> => ({
  customersLoyality_id: '',
  person_id: '',
  customersLoyality_number: '',
  value: '',
  ...spareNumbers(),
})

/** The loyalty cards. */
export const loyalityDataSvc = {
  getallcustomersLoyality: () => crmDocuments('customersLoyality').collection,
  // A card that was never saved has no `_id`, so the lookup takes none as well.
  getItemCollectionItemById: (id?: string) => crmDocument('customersLoyality', id),
  customersLoyalityDataStructure,
  createOrUpdateCustomersLoyality: loyalityServerApis.saveGiftApi,
  deletecustomersLoyality: (customersLoyality_id: string) =>
    loyalityServerApis.deletecustomersLoyalityApi({ customersLoyality_id }),
}

/*
 * Reads loyalty cards from the CRM documents, while saves and deletions go to the server through
 * `loyalityServerApis`. A blank card starts with empty texts and ten spare fields, `custom1` to
 * `custom10`, all 0: the index runs from 0 to 9 and 1 is added.
 */
import { loyalityServerApis } from '@/api/loyalityServerApis'
import type { LoyaltyCard } from '@/documents/loyalty'
import { crmDocument, crmDocuments } from '../crmDocuments'

/** A card that is not saved yet. */
const customersLoyalityDataStructure = (): Omit<LoyaltyCard, '_id'> => ({
  customersLoyality_id: '',
  person_id: '',
  customersLoyality_number: '',
  value: '',
  ...Object.fromEntries(Array.from({ length: 10 }, (_, index) => [`custom${index + 1}`, 0])),
})

/** The loyalty cards. */
export const loyalityDataSvc = {
  getallcustomersLoyality: () => crmDocuments('customersLoyality').collection,
  getItemCollectionItemById: (id: string) => crmDocument('customersLoyality', id),
  customersLoyalityDataStructure,
  createOrUpdateCustomersLoyality: loyalityServerApis.saveGiftApi,
  deletecustomersLoyality: (customersLoyality_id: string) =>
    loyalityServerApis.deletecustomersLoyalityApi({ customersLoyality_id }),
}

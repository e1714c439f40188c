/*
 * Describes the requests that create, update and delete the shop's masters, as one table of typed
 * endpoints. Each entry fixes the HTTP method, the action under globalConfigs/ and the type of
 * what is sent, and restClient turns the table into the client that dialogs use. Creating takes a
 * master without its id, while updating takes the whole one. The names of entries and actions may
 * differ, as with createSlabs and createSlab: the action is what goes into the path.
 */
import type {
  Attribute,
  AttributeValue,
  Discount,
  Master,
  NamedMaster,
  Profile,
  Rate,
  Slab,
} from '@/documents/masters'
import type { StoredDocument } from '@/documents/storedDocument'
import type { HttpMethod } from './http'
import { endpointWithReply, restClient } from './restClient'

/** What a dialog sends for a master that does not exist yet: the server gives it its id. */
export type New<M extends Master> = Omit<M, keyof StoredDocument | 'id'>

/**
 * `Sent` has to be written out at each entry, because no argument tells it. For example,
 * change<NamedMaster>('PUT', 'updateUnit') describes a PUT to globalConfigs/updateUnit. The method
 * is part of the contract: the server looks up rights by path and method, and answers 404 where it
 * finds none. Racks are updated and deleted by POST, units by PUT and DELETE, so a method can only
 * change together with the server's keys.
 */
const change = <Sent extends object>(method: HttpMethod, action: string) =>
  endpointWithReply<Sent>(method, `globalConfigs/${action}`, { once: 'form' })

/** Every change of a master. What was stored comes back through the local databases. */
export const AppSettingServerApis = restClient('error', {
  createCategory: change<New<NamedMaster>>('POST', 'createCategory'),
  updateCategory: change<NamedMaster>('PUT', 'updateCategory'),
  deleteCategory: change<NamedMaster>('DELETE', 'deleteCategory'),

  createSubCategory: change<New<NamedMaster>>('POST', 'createSubCategory'),
  updateSubCategory: change<NamedMaster>('POST', 'updateSubCategory'),
  deleteSubCategory: change<NamedMaster>('POST', 'deleteSubCategory'),

  createUnit: change<New<NamedMaster>>('POST', 'createUnit'),
  updateUnit: change<NamedMaster>('PUT', 'updateUnit'),
  deleteUnit: change<NamedMaster>('DELETE', 'deleteUnit'),

  createRack: change<New<NamedMaster>>('POST', 'createRack'),
  updateRack: change<NamedMaster>('POST', 'updateRack'),
  deleteRack: change<NamedMaster>('POST', 'deleteRack'),

  createManufacturer: change<New<NamedMaster>>('POST', 'createManufacturer'),
  updateManufacturer: change<NamedMaster>('POST', 'updateManufacturer'),
  deleteManufacturer: change<NamedMaster>('POST', 'deleteManufacturer'),

  createTax: change<New<Rate>>('POST', 'createTax'),
  updateTax: change<Rate>('PUT', 'updateTax'),
  deleteTax: change<Rate>('DELETE', 'deleteTax'),

  createSlabs: change<New<Slab>>('POST', 'createSlab'),
  updateSlabs: change<Slab>('PUT', 'updateSlab'),
  deleteSlabs: change<Slab>('DELETE', 'deleteSlab'),

  createDiscount: change<New<Discount>>('POST', 'createDiscount'),
  updateDiscount: change<Discount>('PUT', 'updateDiscount'),
  deleteDiscount: change<Discount>('DELETE', 'deleteDiscount'),

  createCharges: change<New<Rate>>('POST', 'createCharge'),
  updateCharges: change<Rate>('PUT', 'updateCharge'),
  deleteCharges: change<Rate>('DELETE', 'deleteCharge'),

  createProfiles: change<New<Profile>>('POST', 'createProfile'),
  updateProfiles: change<Profile>('PUT', 'updateProfile'),
  deleteProfiles: change<Profile>('DELETE', 'deleteProfile'),

  /** The server gives the values their ids. */
  createVaraint: change<{ name: string; values: AttributeValue[] }>('POST', 'createVariant'),
  updateVariant: change<Attribute>('PUT', 'updateVariant'),
  deleteVariant: change<Pick<Attribute, 'id'>>('DELETE', 'deleteVariant'),
})

/*
 * Builds the user documents for sales people and for the administrator. The permissions of a
 * profile are stored as JSON text in the single entry of `roles`. In `salesPerson` the given
 * fields are spread last, so a phone number replaces the empty default.
 */
import type { AppType } from '@/platform/APPCONFIG'
import { profiles } from '../permissions'

interface Given {
  name: string
  person_id: string
  first_name: string
  last_name: string
  phone_number?: string
}

/** Somebody who sells. */
export const salesPerson = (appType: AppType, given: Given) => ({
  _id: `org.couchdb.user:${given.name}`,
  type: 'user',
  APP_TYPE: appType,
  profile: '',
  roles: [JSON.stringify(profiles.salesProfile)],
  gender: '0',
  email: '',
  phone_number: '',
  ...given,
})

/**
 * The name and person id are fixed, so this makes one administrator per shop.
 */
export const administrator = (appType: AppType) => ({
  _id: 'org.couchdb.user:admin',
  type: 'user',
  name: 'admin',
  username: 'admin',
  APP_TYPE: appType,
  profile: 'adminProfile',
  roles: [JSON.stringify(profiles.adminProfile)],
  person_id: '1',
  first_name: 'Admin',
  last_name: '',
  passwordHasToBeChanged: false,
  isSecurityQuestAnswered: true,
  securityQuestion1: {},
  securityQuestion2: {},
})

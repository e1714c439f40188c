import type { StoredDocument } from './storedDocument'

/** "0" male, "1" female */
export type Gender = '0' | '1' | ''

interface Name {
  first_name: string
  last_name: string
}

export const fullName = ({ first_name, last_name }: Partial<Name>): string =>
  [first_name, last_name].filter(Boolean).join(' ')

/** What customers, doctors and suppliers have in common. Numbers that name something are texts of digits. */
export interface Person extends StoredDocument, Name {
  /** Sales name it as `customer_id`, purchases as `supplier_id`. */
  person_id: string
  company_name: string
  agency_name?: string
  gender?: Gender
  phone_number?: string
  email?: string
  aadhaar_number?: string
  occupation?: string
  comments?: string
  address_1?: string
  address_2?: string
  city_name?: string
  /** As in the list of states. */
  state_name?: string
  pin_code?: string
  // As older forms kept the address
  city?: string
  state?: string
  zip?: string
  country?: string
  customer_since?: string
  birth_date?: string
  anniversary?: string
  bank_name?: string
  account_number?: string
  bank_branch?: string
  ifsc_code?: string
  micr_code?: string
  pan_number?: string
  gstin_number?: string
  vat_number?: string
  tin_number?: string
  cst_number?: string
  allow_credit?: 'Allow' | ''
  /** What is owed. The server keeps it. */
  credit_balance: number
  /** 0 or none: no credit. */
  credit_limit?: number
  payment_terms?: 'days' | 'weeks' | 'months' | ''
  by_days?: number
  by_weeks?: number
  by_months?: number
}

export interface Customer extends Person {
  full_name?: string
  name?: string
  loyalty?: 0 | 1
  tags?: string[]
  /** Last visit, in milliseconds, as a text. */
  lastTS?: string
  nuvikId?: number
  nickName?: string
}

export interface Doctor extends Person {
  type: 'doctor_'
}

export type Supplier = Person

/** Whichever of the registers somebody stands in. */
export type AnyPerson = Customer & Partial<Pick<Doctor, 'type'>>

/** Under "org.couchdb.user:" and the login name. No password and no hash stands here. */
export interface Employee extends StoredDocument, Name {
  /** Login name. */
  name: string
  type: 'user'
  APP_TYPE: string
  /** A key of the server's profiles, or "". */
  profile: string
  /** First the permission tree, as JSON text. */
  roles: string[]
  person_id: string
  gender?: Gender
  email?: string
  phone_number?: string
  address_1?: string
  address_2?: string
  city?: string
  state?: string
  zip?: string
  country?: string
  comments?: string
  // Administrators only
  username?: string
  securityQuestion1?: object
  securityQuestion2?: object
  passwordHasToBeChanged?: boolean
  isSecurityQuestAnswered?: boolean
}

/** What every register asks about somebody, as texts. */
export const addressFields = [
  'gender',
  'email',
  'phone_number',
  'address_1',
  'address_2',
  'city',
  'state',
  'zip',
  'country',
  'comments',
] as const

/*
 * Brings person documents into two other shapes: a short record for quick use, and rows of heading
 * and value for an exported list. Both walk a fixed list of fields, not the document's own keys,
 * so a field in neither list is left behind. They differ on gaps: the short record drops a field
 * that the document lacks, while an export row keeps its place under the heading, so that all rows
 * have the same columns.
 */
import type { AnyPerson } from '@/documents/person'

const shortFields = [
  '_id',
  'person_id',
  'first_name',
  'last_name',
  'company_name',
  'phone_number',
  'email',
  'nuvikId',
] as const

/** The columns of an exported list, in their order; "since" stands for the field of its kind of person. */
const headings: [field: string, heading: string][] = [
  ['first_name', 'First Name'],
  ['last_name', 'Last Name'],
  ['gender', 'Gender'],
  ['phone_number', 'Phone Number'],
  ['address_1', 'Address 1'],
  ['address_2', 'Address 2'],
  ['city_name', 'City'],
  ['state_name', 'State'],
  ['pin_code', 'Zip'],
  ['country', 'Country'],
  ['comments', 'Comment'],
  ['company_name', 'Company Name'],
  ['credit_balance', 'Credit Balance'],
  ['credit_limit', 'Credit Limit'],
  ['allow_credit', 'Alow Credit'],
  ['payment_terms', 'Payment term'],
  ['occupation', 'Occupation'],
  ['birth_date', 'BirthDate'],
  ['anniversary', 'Anniversary'],
  ['since', 'Since'],
  ['gstin_number', 'GSTN No'],
  ['email', 'Email Id'],
  ['agency_name', 'Agency Name'],
  ['aadhaar_number', 'Adhar Number'],
  ['account_number', 'Account No'],
  ['bank_name', 'Bank Name'],
  ['bank_branch', 'Bank Branch'],
  ['ifsc_code', 'IFSC'],
  ['micr_code', 'MICR CODE'],
  ['pan_number', 'PAN Number'],
  ['vat_number', 'Vat Number'],
  ['tin_number', 'TIN Number'],
  ['cst_number', 'CST Number'],
  ['tags', 'Tags'],
  ['nuvikId', 'Nuvik ID'],
  ['nickName', 'Nick Name'],
]

/**
 * A word runs from its first letter, digit or underscore to the next white space, so "petrol BUNK"
 * becomes "Petrol Bunk".
 */
const capitalize = (text: string): string =>
  text.replace(/\w\S*/g, (word) => word[0]!.toUpperCase() + word.slice(1).toLowerCase())

/** People in other shapes, as a few fields, or rows under headings that everybody can read. */
export const formatElementDocSvc = {
  // Tests whether the key is there, not its value: an empty email is copied, a missing one adds no
  // key.
  formatShortElement: (doc: AnyPerson): Partial<AnyPerson> =>
    Object.fromEntries(shortFields.flatMap((field) => (field in doc ? [[field, doc[field]]] : []))),

  /** `kind`: "customer" or "supplier". */
  formatExportData: (people: readonly object[], kind: string): [heading: string, value: unknown][][] =>
    people.map((person) =>
      headings.map(([field, heading]) =>
        field === 'since'
          ? [`${capitalize(kind)} ${heading}`, Reflect.get(person, `${kind}_since`) || '']
          : [heading, Reflect.get(person, field) || ''],
      ),
    ),
}

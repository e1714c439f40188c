/*
 * Imports customers or suppliers from the rows of a file. The column names are checked on the
 * first row; then each row is converted cell by cell and compared with the people already known.
 * Only after the last row does createPeople get them all at once, so nothing is stored before
 * every row has been through. Columns that the shop keeps itself are accepted but not taken over,
 * so an exported file can be read in again.
 */
import type { AnyPerson } from '@/documents/person'
import { isEmail } from '@/sharedRules/isEmail'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { recordTemplates } from '../recordTemplates'
import { amountFrom } from './amountFrom'
import { dateFrom, forEachRow, withPoint } from './importedRows'
import { createPeople, everybodyIn, type SentPerson } from './people'
import type { Handler } from './request'

type Row = Record<string, string>

const dates = ['customer_since', 'birth_date', 'anniversary']
const amounts = ['credit_balance', 'credit_limit', 'by_days', 'by_weeks', 'by_months']
const digits = ['phone_number', 'aadhaar_number', 'account_number', 'pin_code', 'micr_code']

/** Files of exported people hold these, too; the shop keeps them itself. */
const ownColumns = ['person_id', 'full_name', 'name', 'lastTS', 'credit_balance', 'type', 'deleted']
/**
 * Accepted even where the record template lacks them. Unlike ownColumns, their values are
 * imported.
 */
const olderColumns = ['city', 'state', 'zip', 'country', 'nuvikId', 'nickName']

/** "regular, vip", or the list as an exported file has it: ["regular","vip"] */
const tagsFrom = (text: string): string[] =>
  text
    .replace(/^\[|\]$/g, '')
    .split(',')
    .flatMap((tag) => tag.trim().replace(/^"|"$/g, '') || [])

/** What is stored for each choice, with the form's word for it: a file may have either. */
const choices = new Map<string, Record<string, string>>([
  ['allow_credit', { Allow: 'Yes', '': 'No' }],
  ['payment_terms', { days: 'By Days', weeks: 'By Weeks', months: 'By Months' }],
  ['gender', { 0: 'Male', 1: 'Female' }],
])

function choiceFrom(column: string, text: string, words: Record<string, string>): string {
  const isMeant = (word: string) => word.toLowerCase() === text.toLowerCase()
  // Each stored value and its word are both compared, whatever the case: "days" and "BY DAYS" both
  // give "days".
  const [stored] = Object.entries(words).find((choice) => choice.some(isMeant)) ?? []
  // Compared with undefined because an empty text is a valid result: "No" for allow_credit is
  // stored as ''.
  if (stored === undefined)
    throw new Refusal(`${column} "${text}" is none of ${Object.values(words).join(', ')}`)
  return stored
}

function valueFrom(column: string, text: string): unknown {
  // Comes before the test for empty cells, because an empty cell of tags must still become a list.
  if (column === 'tags') return tagsFrom(text)
  if (!text) return text
  if (choices.has(column)) return choiceFrom(column, text, choices.get(column)!)
  if (dates.includes(column)) return dateFrom(column, text)
  if (amounts.includes(column)) {
    if (isNaN(amountFrom(withPoint(text)))) throw new Refusal(`${column} "${text}" is no number`)
    // Only checked as a number here and returned as text: createPeople converts the amounts when
    // it builds the record.
    return withPoint(text)
  }
  if (digits.includes(column) && !/^\d+$/.test(text))
    throw new Refusal(`${column} "${text}" has more than digits`)
  if (column === 'gstin_number' && text.length !== 15) throw new Refusal('GSTIN should be exactly 15 letters')
  if (column === 'email' && !isEmail(text)) throw new Refusal(`"${text}" is no e-mail address`)
  return text
}

/**
 * Two people are the same if both names and the phone number agree, whatever the case. A missing
 * field counts like an empty one.
 */
const sameAs = ({ first_name, last_name, phone_number }: SentPerson) =>
  [first_name, last_name, phone_number].join('\n').toLowerCase()

/**
 * A file without rows passes, since the empty row has no columns.
 */
function checkColumns(shop: Shop, row: Row = {}): void {
  const { CustStructur } = recordTemplates(shop).CustomerElements
  const known = [...Object.keys(CustStructur), ...ownColumns, ...olderColumns]
  const unknown = Object.keys(row).find((column) => !known.includes(column))
  if (unknown !== undefined) throw new Refusal(`Row 1: there is no column "${unknown}"`)
}

/** Takes all rows of a file, or none. */
export const importPeople =
  (register: 'customer' | 'supplier'): Handler =>
  async ({ shop, params }) => {
    const rows = (params as { data?: Row[] }).data ?? []
    checkColumns(shop, rows[0])
    const known = new Set((await everybodyIn(shop, register)).map(sameAs))
    const people: SentPerson[] = []
    await forEachRow(rows, (row) => {
      const fields = Object.entries(row).filter(([column]) => !ownColumns.includes(column))
      const person: Partial<AnyPerson> = Object.fromEntries(
        fields.map(([column, text]) => [column, valueFrom(column, text.trim())]),
      )
      // Stricter than createPeople, which would also accept a last name or a company name alone.
      if (!person.first_name) throw new Refusal('Please enter a name')
      if (known.has(sameAs(person))) throw new Refusal(`${person.first_name} exists already`)
      // Added at once, so that a second row for the same person in this file is refused, too.
      known.add(sameAs(person))
      people.push(person)
    })
    await createPeople(shop, register, people)
    // An empty cell or a balance of 0 does not count, but a single row with 250 adds the note to
    // the answer.
    const owesSomething = rows.some((row) => amountFrom(withPoint(row.credit_balance ?? '')))
    const leftOut = owesSomething ? '. Credit balances were left out: they come from bills' : ''
    return { message: `All rows imported: ${rows.length}${leftOut}` }
  }

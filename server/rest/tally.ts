/*
 * Turns customers and suppliers into an XML file of ledgers for Tally, and such a file back into
 * rows of people. Both directions share the group names, which tell customers from suppliers, and
 * the same attribute form, so that a NAME written by one is found by the other. Writing reads the
 * shop's registers; reading works on the sent text alone and stores nothing.
 */
import { XMLBuilder, XMLParser } from 'fast-xml-parser'
import type { TallyPeople, TallyPerson } from '@/api/reportsServerApis'
import { fullName, type AnyPerson } from '@/documents/person'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { everybodyIn } from './people'
import type { Handlers } from './request'

/** The accounts of each register stand in a group of this name. */
const groups = { customer: 'Sundry Debtors', supplier: 'Sundry Creditors' } as const
type Register = keyof typeof groups

interface Ledger {
  '@NAME': string
  PARENT?: string
  'ADDRESS.LIST'?: { ADDRESS: string[] }
  LEDSTATENAME?: string
  PINCODE?: string
  LEDGERMOBILE?: string
  EMAIL?: string
  PARTYGSTIN?: string
  /** What somebody owes the shop is negative. */
  OPENINGBALANCE?: string
}

const messages = 'ENVELOPE.BODY.IMPORTDATA.REQUESTDATA.TALLYMESSAGE'
/**
 * A tag that occurs once would be parsed as a single value. At these paths it becomes a list even
 * then, which flatMap and the address destructuring below rely on.
 */
const lists = [messages, `${messages}.LEDGER`, `${messages}.LEDGER.ADDRESS.LIST.ADDRESS`]

/** Its own files give every field a TYPE besides. */
const form = { ignoreAttributes: (name: string) => name !== 'NAME', attributeNamePrefix: '@' }
const writer = new XMLBuilder({ ...form, format: true, suppressEmptyNode: true })
/** Numbers stay texts: a telephone number may begin with 0. */
const reader = new XMLParser({
  ...form,
  parseTagValue: false,
  isArray: (_name, path) => lists.includes(String(path)),
})

/**
 * The balance changes its sign with the register: a credit_balance of 250 is written as -250.00
 * for a customer and 250.00 for a supplier. Empty address lines are dropped, so the remaining ones
 * move up.
 */
const ledgerOf = (register: Register, person: AnyPerson): Ledger => ({
  '@NAME': fullName(person) || person.company_name,
  PARENT: groups[register],
  'ADDRESS.LIST': {
    ADDRESS: [person.address_1, person.address_2, person.city_name].filter((line) => !!line) as string[],
  },
  LEDSTATENAME: person.state_name,
  PINCODE: person.pin_code,
  LEDGERMOBILE: person.phone_number,
  EMAIL: person.email,
  PARTYGSTIN: person.gstin_number,
  OPENINGBALANCE: ((register === 'customer' ? -1 : 1) * (person.credit_balance || 0)).toFixed(2),
})

/**
 * The first address line stays alone and the others are joined: '1 Main Road', 'Floor 2', 'Pune'
 * give address_2 'Floor 2, Pune'. The whole ledger name goes into first_name, and the opening
 * balance is not taken over.
 */
const personOf = (ledger: Ledger): TallyPerson => {
  const [address_1 = '', ...more] = ledger['ADDRESS.LIST']?.ADDRESS ?? []
  return {
    first_name: ledger['@NAME'],
    address_1,
    address_2: more.join(', '),
    state_name: ledger.LEDSTATENAME ?? '',
    pin_code: ledger.PINCODE ?? '',
    phone_number: ledger.LEDGERMOBILE ?? '',
    email: ledger.EMAIL ?? '',
    gstin_number: ledger.PARTYGSTIN ?? '',
  }
}

async function ledgersOf(shop: Shop, register: Register): Promise<Ledger[]> {
  return (await everybodyIn(shop, register)).map((person) => ledgerOf(register, person))
}

/**
 * The second argument makes the parser validate the text and throw on broken XML. Sound XML
 * without the expected levels fails at the property access instead, and both end in the same
 * refusal.
 */
function readLedgers(xml: unknown): Ledger[] {
  try {
    const { ENVELOPE } = reader.parse(String(xml), true)
    const sent: { LEDGER?: Ledger[] }[] = ENVELOPE.BODY.IMPORTDATA.REQUESTDATA.TALLYMESSAGE
    // One message with many ledgers and many messages with one each give the same list. Messages
    // about something else have no LEDGER and add nothing.
    return sent.flatMap(({ LEDGER = [] }) => LEDGER)
  } catch {
    throw new Refusal('This is no file of masters from Tally')
  }
}

/** Customers and suppliers, as the accounting package writes and reads its masters. */
export const tally: Handlers = {
  async 'tally/convertBrontelToTally'({ shop }) {
    const ledgers = [...(await ledgersOf(shop, 'customer')), ...(await ledgersOf(shop, 'supplier'))]
    const REQUESTDATA = { TALLYMESSAGE: ledgers.map((LEDGER) => ({ LEDGER })) }
    const IMPORTDATA = { REQUESTDESC: { REPORTNAME: 'All Masters' }, REQUESTDATA }
    const ENVELOPE = { HEADER: { TALLYREQUEST: 'Import Data' }, BODY: { IMPORTDATA } }
    return { xml: writer.build({ ENVELOPE }) }
  },

  /** Changes nothing: the rows are those that the imports of customers and suppliers take. */
  'tally/convertTallyToBrontel'({ params }): TallyPeople {
    const ledgers = readLedgers((params as { xml?: unknown }).xml)
    // The group must match exactly; a ledger of any other group appears in neither list.
    const peopleIn = (register: Register) =>
      ledgers.filter(({ PARENT }) => PARENT === groups[register]).map(personOf)
    return { customers: peopleIn('customer'), suppliers: peopleIn('supplier') }
  },
}

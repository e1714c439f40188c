import {
  withoutCountryCode,
  type Addressed,
  type CustomerMessage,
  type DoNotDisturb,
} from '@/documents/campaigns'
import type { Customer } from '@/documents/person'
import type { SettingsDocument } from '@/documents/settingsDocument'
import type { Shop } from '../data'
import { isAddress, putSeriesIntoOutbox } from '../outbox'
import { readSettings } from '../settings'
import { onShopClock } from '../shopTime'
import type { Doc } from '../storage/store'

export type Sender = Pick<Shop, 'maindb' | 'coredb' | 'folder' | 'afterwards'>

/** The practice shop has no page to fill a form in: the address stands for the one that a shop would send. */
const formAddress = 'https://example.com/feedback'

/** The message with a customer's own words in the place of its keywords. */
function personalText(
  { message, feedbackFormId }: CustomerMessage,
  customer: Customer,
  time: number,
  settings: SettingsDocument,
): string {
  const dateText = (date?: string | number) =>
    date ? onShopClock(date, settings).format(settings.dateTime.dateformat) : ''
  const words: Record<string, () => string> = {
    CUSTOMER: () => customer.first_name,
    DATE: () => dateText(time),
    BIRTHDAY: () => dateText(customer.birth_date),
    ANNIVERSARY: () => dateText(customer.anniversary),
    URL: () => (feedbackFormId ? `${formAddress}/${feedbackFormId}/${customer.person_id}` : 'URL'),
  }
  return message.replace(/\b[A-Z]+\b/g, (word) => (Object.hasOwn(words, word) ? words[word]!() : word))
}

async function undisturbed({ maindb }: Sender): Promise<Set<string>> {
  const records = await maindb.all<DoNotDisturb>('dnd_')
  const [newest] = records.sort((one, other) => (other.lastUpdated ?? 0) - (one.lastUpdated ?? 0))
  return new Set(newest?.numberArr?.map(withoutCountryCode))
}

/** Writes to these customers, and tells whom it reached by phone or by mail. */
export async function sendMessage(
  shop: Sender,
  record: CustomerMessage & Doc,
  customers: Customer[],
  time: number,
): Promise<Set<string>> {
  const settings = await readSettings(shop)
  const left = await undisturbed(shop)
  const textFor = (customer: Customer) => personalText(record, customer, time, settings)
  const willing = customers.filter(({ phone_number = '' }) => !left.has(withoutCountryCode(phone_number)))
  const byPhone = willing.filter(({ phone_number }) => phone_number)
  const byMail = record.sendEmail ? willing.filter(({ email }) => email && isAddress(email)) : []
  const name = record._id
  putSeriesIntoOutbox(shop, {
    kind: 'sms',
    time,
    name,
    messages: byPhone.map((customer) => ({ to: customer.phone_number!, text: textFor(customer) })),
  })
  putSeriesIntoOutbox(shop, {
    kind: 'mail',
    time,
    name,
    messages: byMail.map((customer) => ({ to: customer.email!, text: textFor(customer) })),
  })
  return new Set([...byPhone, ...byMail].map(({ _id }) => _id))
}

/** Those of the chosen customers who are still there. */
export const chosenCustomers = async ({ maindb }: Sender, customers: Addressed[]): Promise<Customer[]> =>
  (await maindb.getMany<Customer>(customers.map(({ _id }) => _id))).filter(({ deleted }) => deleted !== '1')

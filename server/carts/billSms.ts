/*
 * Puts one text message about a new sale or purchase into the outbox, for the owner, the customer
 * or supplier, or both, with the shop's template filled in. Nothing is sent when the settings, the
 * numbers or the template are lacking.
 */
import { isOn, type SettingsDocument } from '@/documents/settingsDocument'
import { writtenAmount } from '@/sharedRules/writtenAmount'
import type { Shop } from '../data'
import { isPhoneNumber, putIntoOutbox } from '../outbox'
import { printedDay } from '../shopTime'

interface Bill {
  after: 'afterSale' | 'afterPurchase'
  number: string
  total: number
  time: number
  /** Of the customer or supplier. */
  name?: string
  phone?: string
}

/** Tells those of a new sale or purchase whom the shop wants to know of it. */
export function sendBillSms(shop: Shop, settings: SettingsDocument, bill: Bill): void {
  const { enableSMS, ownersInfo } = settings
  if (!isOn(enableSMS.value) || !isOn(enableSMS[bill.after])) return
  const numbers = [isOn(enableSMS.toOwner) && ownersInfo.phone, isOn(enableSMS.toCustomer) && bill.phone]
  // A recipient who is switched off arrives as false, becomes empty text and drops out with the
  // unusable numbers.
  const to = numbers.map((number) => String(number || '').replace(/\s/g, '')).filter(isPhoneNumber)
  if (!to.length || !enableSMS.saleSMS) return
  const words: Record<string, string> = {
    CUSTOMER: bill.name || 'customer',
    AMOUNT: writtenAmount(bill.total, settings),
    COMPANY: ownersInfo.company,
    DATE: printedDay(bill.time, settings),
    SALEID: bill.number,
  }
  // One pass over the template, so a customer who is called DATE is not replaced again.
  const text = enableSMS.saleSMS.replace(/\b(CUSTOMER|AMOUNT|COMPANY|DATE|SALEID)\b/g, (word) => words[word]!)
  putIntoOutbox(shop, { kind: 'sms', to, text })
}

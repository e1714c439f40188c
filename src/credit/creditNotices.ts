/*
 * Reminds people of their open credit by text message or e-mail. The debts are first split into
 * those that can be reached and those that cannot; the latter are named in one popup, and the rest
 * are sent one after the other. A failure does not stop the ones behind it: a text that fails is
 * left out of the count, while a failed mail gets its own popup.
 */
import { commonServerApis } from '@/api/commonServerApis'
import { inBackground } from '@/api/inBackground'
import { fullName } from '@/documents/person'
import { isOn } from '@/documents/settingsDocument'
import { messageOf } from '@/frame/writing/errorMessage'
import { showPassingNotice } from '@/frame/dialogs/passingNotice'
import { popupButtons, showPopup, type TitledText } from '@/frame/dialogs/popups'
import { mailReport } from '@/receipts/mailReport'
import type { Debtor } from './openCredit'
import { rootState } from '@/state/rootState'
import type { PersonsCredit } from './creditReport'

export type NoticeKind = 'SMS' | 'email'

/**
 * In milliseconds, how long the texts may take before the first success without a word about it.
 */
const patience = 4000

const tell = (message: TitledText) => void showPopup(message, popupButtons.close)

/** Fills the first of each placeholder, in one pass: a company called "DATE PALM" keeps its name. */
export function getSMSMessage(
  template: string,
  values: Partial<Record<'AMOUNT' | 'COMPANY' | 'CUSTOMER' | 'DATE', string>>,
): string {
  // Used values are deleted from this copy, so the caller's object stays whole.
  const left = { ...values }
  return template.replace(/AMOUNT|COMPANY|CUSTOMER|DATE/g, (name) => {
    const value = left[name as keyof typeof left]
    delete left[name as keyof typeof left]
    // An empty value, or one already used, leaves the placeholder's own word in the text.
    return value || name
  })
}

const company = () => rootState.mergedConfigurationsData?.ownersInfo.company ?? ''

async function sendSms({ pendingAmount }: PersonsCredit, { phone, first_name, dueDate }: Debtor) {
  const Msg = getSMSMessage(rootState.mergedConfigurationsData?.enableSMS.creditSMS ?? '', {
    AMOUNT: `${pendingAmount.toFixed(2)} INR`,
    COMPANY: company(),
    CUSTOMER: first_name,
    DATE: dueDate.date,
  })
  const sms = { To: `${phone},`, Msg, type: 'payments', Type: 'TRANS' } as const
  const { data } = await inBackground(() => commonServerApis.sendSMS(sms))
  // Any other answer counts as not sent, just like a call that fails.
  return data.msg === 'Success'
}

async function sendTexts(debts: readonly [PersonsCredit, Debtor][], failure: string): Promise<void> {
  let sent = 0
  // The notice comes only if not one text has gone out by then. After a first success at three
  // seconds it stays away, however slow the others are.
  const timer = setTimeout(
    () => sent || tell({ title: 'Bad Network', text: 'Sending SMS taking more time...' }),
    patience,
  )
  // The server takes them one after the other anyway.
  for (const debt of debts) if (await sendSms(...debt).catch(() => false)) sent += 1
  clearTimeout(timer)
  tell({ title: `${sent} sms sent`, text: failure })
}

async function sendMail(credit: PersonsCredit, debtor: Debtor): Promise<void> {
  const { nearDueDateAmt, overDueDateAmt, pendingAmount, total, customer } = credit
  try {
    await inBackground(() =>
      mailReport({
        email: debtor.email,
        subject: `${company()} : Pending Credit Report`,
        data: {
          nearDueDateAmt,
          overDueDateAmt,
          pendingAmount,
          total,
          isCredit: true,
          [customer ? 'customer' : 'supplier']: fullName(debtor),
        },
      }),
    )
    // Success passes by without a popup to close, so a long row of mails needs no clicks.
    showPassingNotice(`Email sent to ${debtor.email}`)
  } catch (error) {
    tell({ title: 'Error', text: messageOf(error) })
  }
}

/** Reminds people of what is open. Whoever cannot be reached is named; the others get their message. */
export async function sendCreditNotification(
  kind: NoticeKind,
  credits: readonly PersonsCredit[],
): Promise<void> {
  // Only texts depend on this setting; e-mail goes on without it.
  if (kind === 'SMS' && !isOn(rootState.mergedConfigurationsData?.enableSMS.value))
    return tell({ title: 'SMS not enabled', text: 'Please enables SMS from Configuration' })

  const reached: [PersonsCredit, Debtor][] = []
  const failures: string[] = []
  for (const credit of credits) {
    const debtor = (credit.customer ?? credit.supplier)!
    // A text needs a phone number and a customer: a supplier is turned down even with a number.
    // Mail asks only for an address.
    if (kind === 'email' ? debtor.email : debtor.phone && credit.customer) reached.push([credit, debtor])
    else if (kind === 'email') failures.push(`Email id of ${fullName(debtor)} is not available`)
    else failures.push(`Phone number of ${fullName(debtor)} is not available or its a seller.`)
  }
  if (failures.length) tell({ title: 'Error', text: failures.join('\n') })

  // The popup with the count repeats only the last failure, as all of them were listed just
  // before.
  if (kind === 'SMS') return sendTexts(reached, failures.at(-1) ?? '')
  // sendMail catches its own errors, so the loop reaches the last debt.
  for (const debt of reached) await sendMail(...debt)
}

import { shallowReactive } from 'vue'
import { fullName, type Person } from '@/documents/person'
import { money } from '@/sharedRules/roundOff'
import type { OpenCredit } from './openCredit'
import { billFacts, viewElements, type CreditBill, type CreditSide } from './creditSides'

const all = 'Select All Txns'
const manually = 'Select Transaction Manually'
export type PaymentSelectionType = typeof all | typeof manually

const numberOf = (bill: CreditBill) => ('sale_id' in bill ? bill.sale_id : bill.receiving_id)

/** Whose credit is being paid, and which bills of it: what lasts from one credit screen to the next. */
export const paymentsControllerCommonSvc = shallowReactive({
  currentView: viewElements.customer as CreditSide,
  person: undefined as Person | undefined,
  /** Empty while it is read. */
  paymentResp: {} as Partial<OpenCredit<CreditBill>>,
  paymentSelectionList: [manually, all] as const,
  paymentSelectionType: all as PaymentSelectionType,
  /** Chosen one by one. */
  checked: new Set<CreditBill>() as ReadonlySet<CreditBill>,

  get name(): string {
    return this.person ? fullName(this.person) : ''
  },
  get isManual(): boolean {
    return this.paymentSelectionType === manually
  },
  get bills(): readonly CreditBill[] {
    return this.paymentResp.pendingTransactions ?? []
  },
  get selectedBills(): readonly CreditBill[] {
    return this.isManual ? this.bills.filter((bill) => this.checked.has(bill)) : this.bills
  },
  /** Bills are chosen whole; less may be paid in the end. */
  get payingAmount(): number {
    return money(this.selectedBills.reduce((sum, bill) => sum + billFacts(bill).open, 0))
  },

  initPaymentSelectionType(type: PaymentSelectionType = all): void {
    this.paymentSelectionType = type
    this.checked = new Set()
  },

  /** Reads anew what is open with the person who was just picked. */
  async load(currentView: CreditSide, person: Person): Promise<void> {
    this.initPaymentSelectionType()
    Object.assign(this, { currentView, person, paymentResp: {} })
    const credit = await currentView.openCredit(person.person_id)
    if (this.person === person) this.paymentResp = { pendingAmount: 0, ...credit }
  },

  /** Somebody else has taken a payment, or sold on credit: what was chosen stays chosen. */
  async refresh(): Promise<void> {
    const { person, currentView } = this
    if (!person) return
    const credit = await currentView.openCredit(person.person_id)
    if (this.person !== person) return
    const chosen = new Set([...this.checked].map(numberOf))
    this.paymentResp = { pendingAmount: 0, ...credit }
    this.checked = new Set(this.bills.filter((bill) => chosen.has(numberOf(bill))))
  },
})

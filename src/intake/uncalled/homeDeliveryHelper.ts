/*
 * Builds the empty sale and the delivery order around it, changes the head of a sale in place, and
 * decides about buying on credit. A sale starts from the settings and the employee's login name;
 * the update methods then write into that same object and return nothing. Credit takes two
 * separate questions: whether the customer may owe at all, and whether the old balance plus the
 * credit in this sale stays within the limit. The limit is compared in paise, and reaching it
 * exactly is still allowed.
 */
import type { Customer } from '@/documents/person'
import { isOn, type SettingsDocument } from '@/documents/settingsDocument'
import { saleOnCredit, type Payment, type SpotDiscount } from '@/documents/trade'
import { utilsSvc } from '@/frame/utilsSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { paise } from '@/credit/creditRules'
import { AppSettingDataSvc } from '@/settings/AppSettingDataSvc'
import type { HomeDeliveryOrder, SaleDoc } from './deliveryOrder'

function fullNameOf(employee_id: string): string {
  const { first_name = '', last_name = '' } = employeeDataSvc.getEmployeeDetailsByName(employee_id)
  return first_name + last_name
}

/** New delivery orders and sales, and who may owe for them. */
export const homeDeliveryHelper = {
  // `maxLine` starts at 0 because the cart raises it before use, so the first line is 1. The
  // settings object itself is put into the sale, not a copy, and no customer is set, which stands
  // for a passer-by.
  initializeSaleDoc(settings: SettingsDocument, employee_id: string): SaleDoc {
    return {
      sales_info: {
        pProfileId: settings.salesConfig.pProfileId,
        sale_time: String(Date.now()),
        employee_id,
        comment: '',
        round_off_method: settings.numberFormat.roundOffMethod,
        globalDiscountInfo: { amt: 0, percent: 0, discountMethod: settings.salesConfig.discountMethod },
      },
      ui: {
        print_after_sale: isOn(settings.serverPrinter.printReceiptByDefault),
        allSerialnumbers: [],
        allIMEINumbers: [],
        maxLine: 0,
      },
      fullInfo: {
        employeeFullName: fullNameOf(employee_id),
        profile: AppSettingDataSvc.getProfileById(Number(settings.taxProfile.id)),
        applicationSettings: settings,
      },
      payments: [],
      sale_items: [],
      bSuccess: false,
      message: '',
      sale_id: 0,
    }
  },
  initializeSaleDocFromExistingDoc: (sale: SaleDoc): SaleDoc => utilsSvc.clone(sale),

  // The order has no `_id` yet, so whoever stores it has to supply one.
  initializeHDDoc: (settings: SettingsDocument, employee_id: string): Omit<HomeDeliveryOrder, '_id'> => ({
    orderStatus: '',
    saleDoc: homeDeliveryHelper.initializeSaleDoc(settings, employee_id),
  }),
  initializeHDDocFromExistingDoc: (order: HomeDeliveryOrder): HomeDeliveryOrder => utilsSvc.clone(order),

  // Keeps the form that a new sale starts with: epoch milliseconds as text, not a number or a
  // Date.
  updateSaleTime: ({ sales_info }: SaleDoc, time: Date) =>
    void (sales_info.sale_time = String(time.getTime())),
  // The id and the full record sit in two places and have to change together. Without a customer
  // both become undefined, which turns the sale back into one for a passer-by.
  updateCustomer({ sales_info, fullInfo }: SaleDoc, customer?: Customer): void {
    sales_info.customer_id = customer?.person_id
    fullInfo.customer = customer
  },
  // The full name is stored beside the login name, so it is looked up again here; setting
  // `employee_id` alone would leave the former name.
  updateEmployee({ sales_info, fullInfo }: SaleDoc, employee_id: string): void {
    sales_info.employee_id = employee_id
    fullInfo.employeeFullName = fullNameOf(employee_id)
  },
  updateComment: ({ sales_info }: SaleDoc, comment: string) => void (sales_info.comment = comment),
  // Merges into the existing object, so the `discountMethod` taken from the settings at the start
  // survives.
  updateGlobalDiscount: ({ sales_info }: SaleDoc, discount: Pick<SpotDiscount, 'amt' | 'percent'>) =>
    void Object.assign(sales_info.globalDiscountInfo, discount),
  updatePProfile: ({ sales_info }: SaleDoc, id: number | string) => void (sales_info.pProfileId = id),
  // Replaces the whole list; a caller who adds one payment must pass the earlier ones too.
  updatePayments: (sale: SaleDoc, payments: Payment[]) => void (sale.payments = payments),

  /** Whether somebody may choose to pay later: a passer-by never. */
  clickCreditPayments: (customer?: Customer): boolean =>
    !!customer && homeDeliveryHelper.isCreditPaymentAllowed(customer),
  // Only the exact text "Allow" counts; a missing or different value means no.
  isCreditPaymentAllowed: ({ allow_credit }: Customer): boolean => allow_credit === 'Allow',
  /** With what was bought on credit before, in this sale and now. */
  creditLimitGood: (customer: Customer | undefined, added: number, more: number): boolean =>
    !!customer &&
    paise(Number(customer.credit_balance) + added + more) <= paise(Number(customer.credit_limit)),
  // Payments of 100 in cash and 50 on credit give 50; an empty list gives 0.
  getTotalCreditAmt: (payments: readonly Payment[]): number =>
    payments.reduce(
      (sum, { payment_type, payment_amount }) => sum + (payment_type === saleOnCredit ? payment_amount : 0),
      0,
    ),
}

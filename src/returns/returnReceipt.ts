/*
 * Builds the content of a receipt from the return that the screen holds at the moment of the call.
 * Bill, lines and computed cart come from `scope`, the shop's own details from `rootState`, and
 * the rows are put in order for the receipt code to lay out. It reads the return without changing
 * it, so it has to run before `resetData` empties the record.
 */
import { figureText } from '@/frame/writing/moneyText'
import { shopClock } from '@/frame/writing/shopClock'
import { getFormattedDateTimeForReportDisplay } from '@/frame/writing/shopDates'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import {
  receiptAmount,
  receiptMoney,
  sumRows,
  taxNotes,
  type ReceiptContent,
  type ReceiptSum,
} from '@/receipts/receiptContent'
import { roundOffRow } from '@/receipts/saleReceipts'
import { rootState } from '@/state/rootState'
import type { ReturnParent } from './returnKinds'
import type { ReturnScreen } from './returnScreen'

/** As it stands on the bill. */
export const billNumber = ({ id, info }: ReturnParent): string =>
  `${info.invoicePrefix ?? ''}${info.num ?? id}`

/** What the customer gets, or what goes with the goods to the supplier. */
export function returnReceipt(scope: ReturnScreen, comment: string): ReceiptContent {
  const { returnKind, salesReturnData, paymentsView, billLines } = scope
  const { returnArray, newCart } = salesReturnData
  // Both assertions rest on the caller: a bill must have been found and its cart computed, or the
  // next lines throw.
  const parent = scope.parent!
  // `total` already lacks `charges`. The rounding row therefore gets `total + charges`: with 90 +
  // 11 = 101 against 90 + 10.80 tax it shows +0.20.
  const { priceWithoutDiscount, chargesAmt, subTotal, charges, total } = newCart!
  const { company, address, phone, email, gstin } = rootState.ConfigurationsData?.ownersInfo ?? {}
  // Derived from the sums, so that the rows add up: 100 before discount less a `subTotal` of 90
  // gives 10. The row is left out below half a hundredth, which would print as 0.00.
  const discount = priceWithoutDiscount + chargesAmt - subTotal
  const taxes = returnKind.taxes(returnArray, parent.info)
  return {
    company,
    shop: [address, phone, email],
    title: returnKind.receiptTitle,
    time: getFormattedDateTimeForReportDisplay(shopClock.now()),
    GSTIN: gstin,
    facts: [
      [
        [`${returnKind.who}:`, parent.person],
        ['GSTIN:', parent.info.GSTIN],
        ['Return of:', billNumber(parent)],
        ['Employee:', employeeDataSvc.getLoggedInEmployee().first_name],
      ],
    ],
    heads: ['Item', 'Price', 'Quantity', 'Discount', 'Total'],
    lines: billLines.map(({ name, price, quantity, unit, discount, serialnumber, ...line }) => ({
      name,
      about: line.skuName,
      figures: [
        receiptMoney(price),
        `${figureText(quantity)} ${unit}`,
        `${receiptAmount(discount)} %`,
        receiptMoney(line.discounted_total),
      ],
      notes: [[taxNotes(line.returned.itemTaxList)], [serialnumber ? `Serial No: ${serialnumber}` : '']],
    })),
    sums: sumRows([
      [true, 'Subtotal:', receiptMoney(subTotal + discount)],
      [discount >= 0.005, 'Discount', `-${receiptMoney(discount)}`],
      ...Object.entries(taxes).map(([name, tax]): ReceiptSum => [true, name, `+${receiptMoney(tax)}`]),
      roundOffRow({ discounted_subtotal: subTotal, taxes, total: total + charges }),
      [charges, 'Return Charge', `-${receiptMoney(charges)}`],
      [true, 'Total:', receiptMoney(total), 'total'],
      ...paymentsView.map(({ payment_type, payment_amount }): ReceiptSum => [
        true,
        `${payment_type}:`,
        receiptMoney(payment_amount),
      ]),
    ]),
    comments: [comment],
  }
}

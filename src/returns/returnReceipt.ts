import { figureText } from '@/frame/moneyText'
import { getFormattedDateTimeForReportDisplay } from '@/frame/shopDates'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import {
  receiptAmount,
  receiptMoney,
  sumRows,
  taxNotes,
  type ReceiptContent,
  type ReceiptSum,
} from '@/receipts/receiptContent'
import { rootState } from '@/state/rootState'
import type { ReturnParent } from './returnKinds'
import type { ReturnScreen } from './returnScreen'

/** As it stands on the bill. */
export const billNumber = ({ id, info }: ReturnParent): string =>
  `${info.invoicePrefix ?? ''}${info.num ?? id}`

/** By name, those that were paid. */
export function taxesOf({ returnKind, salesReturnData, parent }: ReturnScreen): Record<string, number> {
  const sums: Record<string, number> = {}
  for (const line of salesReturnData.returnArray)
    for (const [name, amount] of Object.entries(returnKind.figuresOf(line, parent!.info).taxes))
      if (amount) sums[name] = (sums[name] ?? 0) + amount
  return sums
}

/** What the customer gets, or what goes with the goods to the supplier. */
export function returnReceipt(scope: ReturnScreen, comment: string): ReceiptContent {
  const { returnKind, salesReturnData, paymentsView } = scope
  const { returnArray, newCart } = salesReturnData
  const parent = scope.parent!
  const { priceWithoutDiscount, chargesAmt, subTotal, charges, total } = newCart!
  const { company, address, phone, email, gstin } = rootState.ConfigurationsData?.ownersInfo ?? {}
  const discount = priceWithoutDiscount + chargesAmt - subTotal
  return {
    company,
    shop: [address, phone, email],
    title: returnKind.receiptTitle,
    time: getFormattedDateTimeForReportDisplay(Date.now()),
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
    lines: returnArray.map((line) => ({
      name: line.name,
      figures: [
        receiptMoney(returnKind.priceOf(line)),
        `${figureText(line.quantity_purchased)} ${line.unit}`,
        `${receiptAmount(line.computations?.discountPercent ?? 0)} %`,
        receiptMoney(line.computations?.total ?? 0),
      ],
      notes: [[taxNotes(line.itemTaxList)]],
    })),
    sums: sumRows([
      [true, 'Subtotal:', receiptMoney(subTotal + discount)],
      [discount >= 0.005, 'Discount', `-${receiptMoney(discount)}`],
      ...Object.entries(taxesOf(scope)).map(([name, tax]): ReceiptSum => [
        true,
        name,
        `+${receiptMoney(tax)}`,
      ]),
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

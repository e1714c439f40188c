/*
 * Builds the data for a printed return and hands back a function that prints it. The screen's
 * cart, payments and bill are read as soon as returnPrint is called, so it needs a found bill and
 * a computed cart by then. Each returned line goes through the mapping for sales or for purchases,
 * and both add what the shop's stock data says of the goods. The kind of return also decides which
 * of the two print calls the function makes.
 */
import { isOn } from '@/documents/settingsDocument'
import { shopClock } from '@/frame/writing/shopClock'
import { getFormattedDateTimeForReportDisplay } from '@/frame/writing/shopDates'
import { itemDataSvc } from '@/items/itemDataSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { printHelperSvc } from '@/printing/printHelperSvc'
import type { PrintedPurchaseLine, PrintedSaleLine } from '@/receipts/records'
import { rootState } from '@/state/rootState'
import type { ReturnLine } from './returnKinds'
import { billNumber } from './returnReceipt'
import type { ReturnScreen } from './returnScreen'

/**
 * A discount_percent on the line wins, even when it is 0. The plain discount is read only when the
 * percent is missing or null, and a line with neither property counts as 0.
 */
const discountOf = (line: ReturnLine) =>
  ('discount_percent' in line ? line.discount_percent : undefined) ?? ('discount' in line ? line.discount : 0)

/** What invoices say of goods besides their name, as the shop knows them now. */
function factsOf({ item_id, stockKey }: ReturnLine) {
  const { item_number, hsn } = itemDataSvc.getItemByItemId(item_id) ?? {}
  // Goods or batches that are no longer found leave their fields undefined, and the line is
  // printed without them.
  const stockLines = itemDataSvc.getBatchesByItemId(item_id)?.batches
  const { batchId, expiry, skuName } = stockLines?.find((batch) => batch.stockKey === stockKey) ?? {}
  return { item_number, hsn, batchId, expiry, skuName }
}

const soldLine = (line: ReturnLine, scope: ReturnScreen): PrintedSaleLine => {
  const { quantity_purchased: quantity, sellingPrice: price, itemTaxList, name, unit } = line
  // Amounts keyed by tax name. The rows of itemTaxList pick up theirs below, and a tax without an
  // amount is printed as 0.
  const taxes = scope.returnKind.figuresOf(line, scope.parent!.info).taxes
  const { serialnumber, imeiNumbers } = 'imeiNumbers' in line ? line : {}
  const { bSPTaxInclusive } = 'bSPTaxInclusive' in line ? line : {}
  return {
    line: line.line,
    name,
    unit,
    quantity,
    price,
    bSPTaxInclusive,
    total: price * quantity,
    discount: discountOf(line),
    serialnumber,
    imeiNumbers,
    ...factsOf(line),
    taxes: itemTaxList.map((tax) => ({ ...tax, Amt: taxes[tax.name] ?? 0 })),
  }
}

const boughtLine = (line: ReturnLine, scope: ReturnScreen): PrintedPurchaseLine => {
  const { quantity_purchased: quantity, purchasePrice, name, unit } = line
  // Unlike the total of a sold line, which is plain price times quantity, these figures already
  // contain the line's share of the bill's discount.
  const { subTotal, total } = scope.returnKind.figuresOf(line, scope.parent!.info)
  return {
    line: line.line,
    name,
    unit,
    quantity,
    purchasePrice,
    subTotal,
    total,
    ...factsOf(line),
    discount: discountOf(line),
    itemTaxList: [],
  }
}

/** Where sales are printed, what comes back is printed on the same pages: made now, printed when the return is done. */
export function returnPrint(scope: ReturnScreen, comment: string): () => void {
  const { salesReturnData, paymentsView: payments, returnTotal: total, returnObj } = scope
  const { newCart, returnArray } = salesReturnData
  const parent = scope.parent!
  // The cart has to be priced by computeReturn first, since there is no fallback for a missing
  // newCart.
  const { subTotal, priceWithoutDiscount, chargesAmt, globalDiscountInfo, charges } = newCart!
  const common = {
    mode: 'return' as const,
    payments,
    total,
    taxes: scope.returnKind.taxes(returnArray, parent.info),
    returnCharge: charges,
    invoice_number: billNumber(parent),
    transaction_time: getFormattedDateTimeForReportDisplay(shopClock.now()),
    employee: employeeDataSvc.getLoggedInEmployee().first_name,
    print_after_sale: isOn(rootState.mergedConfigurationsData?.invoiceSettings.printReceiptByDefault),
  }
  const phone = returnObj.customerInfo?.phone_number
  if (scope.returnKind.isPurchase) {
    const purchase = {
      ...common,
      supplier: parent.person,
      supplierGSTIN: parent.info.GSTIN,
      supplier_phone: phone,
      comment,
      cart: returnArray.map((line) => boughtLine(line, scope)),
    }
    return () => printHelperSvc.printReceiveReciept(purchase)
  }
  // With priceWithoutDiscount 200, chargesAmt 10 and subTotal 180, the subtotal is 210 and the
  // discount 30. What the shop keeps is not part of these; it goes out as returnCharge.
  const sale = {
    ...common,
    customer: parent.person,
    customerGSTIN: parent.info.GSTIN,
    phone_number: phone,
    comments: comment,
    cart: returnArray.map((line) => soldLine(line, scope)),
    subtotal: priceWithoutDiscount + chargesAmt,
    noTaxNoDiscountNoCharges: priceWithoutDiscount,
    discount: priceWithoutDiscount + chargesAmt - subTotal,
    discounted_subtotal: subTotal,
    globalDiscountInfo,
  }
  return () => printHelperSvc.print(sale)
}

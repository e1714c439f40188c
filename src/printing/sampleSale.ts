/*
 * Holds a made-up sale whose figures agree: 300 less 10 percent is 270, the second line's 224
 * contains 24 of tax, and 270 + 200 + 72.60 makes 542.60.
 */
import type { PrintedSale } from '@/receipts/records'

/**
 * The amount is for each of the two taxes, not for both: gst(9, 24.3) stands for 48.60 of tax on
 * 270.
 */
const gst = (percent: number, Amt: number) => ['CGST', 'SGST'].map((name) => ({ name, percent, Amt }))

/** What a preview of the layout shows. */
export const sampleSale: PrintedSale = {
  sale_id: 'POS 12',
  transaction_time: '2026-05-14 10:00:00',
  employee: 'Ravi Kumar',
  customer: 'Anu Rao',
  phone_number: '9800000003',
  cart: [
    {
      line: 1,
      name: 'Cough syrup 100 ml',
      unit: 'pcs',
      quantity: 3,
      price: 100,
      total: 300,
      discount: 10,
      taxes: gst(9, 24.3),
      mrp: 120,
      expiry: '2026-12-31',
      hsn: '3004',
      batchId: 'B3',
    },
    {
      line: 2,
      name: 'Paracetamol 650 mg',
      unit: 'pcs',
      quantity: 2,
      price: 112,
      total: 224,
      discount: 0,
      taxes: gst(6, 12),
      mrp: 125,
      expiry: '2027-03-31',
      hsn: '3004',
      batchId: 'B1',
    },
  ],
  noTaxNoDiscountNoCharges: 500,
  subtotal: 500,
  discount: 30,
  discounted_subtotal: 470,
  taxes: { CGST: 36.3, SGST: 36.3 },
  total: 542.6,
  payments: [{ payment_type: 'Cash', payment_amount: 550 }],
  amount_change: 7.4,
}

import { afterEach, beforeEach, expect, it } from 'vitest'
import { openPopups } from '@/frame/dialogs/popups'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState } from '@/state/rootState'
import { openCompanionApp } from '@/testing/companionApp'
import { useTill } from '@/testing/till'
import { salesCommonFuncExt } from './salesCommonExt'

const desk = useTill()
let service: Awaited<ReturnType<typeof openCompanionApp>>

beforeEach(async () => {
  service = await openCompanionApp({
    initPaymentSeller: () => ({ data: 'pay-1' }),
    getPaymentInfo: () => ({ data: { amount: 2, status: 'SUCCESS' } }),
  })
  rootState.mergedConfigurationsData!.customerApp = service.settings
  APPCONFIG.serverSerialNumber = 'SN7'
})
afterEach(() => {
  service.close()
  delete APPCONFIG.serverSerialNumber
})

it('asks a customer for the bill once, and the payment that comes of it names the request', async () => {
  const till = salesCommonFuncExt(desk.till)
  till.paymntAmt.value = 0
  await till.requestBrontelPayment(true)
  // No customer number is set, but scanning is allowed, so the check gets as far as the amount.
  expect(JSON.stringify(openPopups.at(-1)?.text)).toContain('Please Enter Amount to Request Money')
  till.paymntAmt.value = 2
  await till.requestBrontelPayment(true)
  expect(till.bRequestNuvikPay).toBe(true)

  till.nuvikId = '123456'
  // The first call marks itself as asking before it awaits anything, so the second one returns
  // undefined at once.
  expect(await Promise.all([till.requestBrontelPayment(), till.requestBrontelPayment()])).toEqual([
    'pay-1',
    undefined,
  ])
  // By now the id pay-1 is set, which stops this call as well: one request in all.
  await till.requestBrontelPayment()
  expect(service.asked).toHaveLength(1)
  expect(service.asked[0]!.param).toEqual({
    nuvikNumber: '123456',
    amount: 2,
    orderId: expect.stringMatching(/^\d{13}$/),
  })

  till.addItem2Cart(desk.one)
  await desk.answered()
  await till.getPaidAmountForBrontelApp()
  till.addPayment('Debit Card', till.sale.amount_tendered!)
  await desk.answered()
  till.addPayment('Cash', 1)
  await desk.answered()
  expect(till.sale.payments).toEqual([
    { payment_type: 'Debit Card', payment_amount: 2, ref_no: 'pay-1' },
    { payment_type: 'Cash', payment_amount: 1 },
  ])

  await till.cancelBrontelPayments()
  expect(till).toMatchObject({ payment_type: 'Cash', nuvikPaymentId: '', ref_no: '' })
})

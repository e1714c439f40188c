/*
 * Checks what the shared sale records keep and lose when a login ends, a sale finishes or an
 * edited sale is sent. Logout empties records in place, while finishing a sale swaps in a new
 * checkout record; the tests therefore hold on to references and look at them afterwards.
 */
import { expect, it } from 'vitest'
import { raise } from '@/state/events'
import { salesDataSvc, startSalesDataSvc } from './salesDataSvc'

const { custTempInfoObj } = salesDataSvc

it('empties at logout every record that a screen may still hold', () => {
  startSalesDataSvc()
  // Object.assign returns its target, so these are the shared records themselves. totalValue and
  // stockKey are absent from the start values and have to be deleted, not reset.
  const held = [
    Object.assign(salesDataSvc.getAllSaleData(), { noOfItemsInCart: 2, totalValue: 80 }),
    Object.assign(custTempInfoObj.getCusTempinfo(), { invoiceCustomerName: 'Anu Rao' }),
    Object.assign(salesDataSvc.getadd2CartParamsStruct(), { item: 7, stockKey: '7_1' }),
  ]
  salesDataSvc.getSeachText().searchObj.searchField = 'syrup'

  raise('appLogOut')

  expect(held).toEqual([
    { salesData: {}, noOfItemsInCart: 0, totalItems: 0, underWay: [] },
    { saleDateTime: '', invoiceCustomerName: '', invoiceCustomerNumber: '', comment: '', chequeNo: '' },
    { item: '' },
  ])
  expect(salesDataSvc.getSeachText()).toEqual({ searchObj: { searchField: '' } })
  expect(salesDataSvc.getAllSaleData()).toBe(held[0])
})

it('keeps nobody waiting for what was sent under another login', async () => {
  startSalesDataSvc()
  // This never settles, so whatever is queued behind it would wait forever; the login puts a new
  // queue in its place.
  void salesDataSvc.inTurn(() => new Promise(() => {}))
  raise('employeeLogginSuccess')
  expect(await salesDataSvc.inTurn(() => Promise.resolve('sent'))).toBe('sent')
})

it('leaves the finished sale its checkout details', () => {
  custTempInfoObj.setCusTempinfo({ comment: 'gift', invoiceCustomerNumber: '98' })
  const finished = custTempInfoObj.getCusTempinfo()
  custTempInfoObj.resetCusttempInfo()
  expect(finished).toMatchObject({ comment: 'gift', invoiceCustomerNumber: '' })
  expect(custTempInfoObj.tmpInvoiceCustomerDetails.comment).toBe('')
})

it.each([
  [null, ''],
  ['2026-05-01T10:00:00.000Z', '2026-05-01T10:00:00.000Z'],
])('sends an edited sale of the time %s with the date "%s"', async (sale_time, sale_date) => {
  const sale = { sale_id: 12, sale_time }
  const noServer = 'Error While calling saveEditSalesApi(HTTP status0)'
  await expect(salesDataSvc.saveEditSales(sale)).rejects.toBe(noServer)
  // The fields are written onto the passed sale itself before the request, so they remain although
  // it failed.
  expect(sale).toEqual({ sale_id: 12, sale_time, sale_date, submit: 'Submit' })
})

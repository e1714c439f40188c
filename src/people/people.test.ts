/*
 * Runs the customer, supplier and employee registers together against one practice shop. A
 * customer is created through the service and then awaited in the live list, because the list
 * learns of it from the databases and not from the call itself.
 */
import { expect, it, vi } from 'vitest'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { customerDataSvc, startCustomerDataSvc } from './customerDataSvc'
import { employeeDataSvc, startEmployeeDataSvc } from './employeeDataSvc'
import { startSupplierDataSvc, supplierDataSvc } from './supplierDataSvc'

usePracticeShop(() => {
  startCustomerDataSvc()
  startSupplierDataSvc()
  startEmployeeDataSvc()
})

it('keeps the registers in step with the shop', async () => {
  const listener = vi.fn()
  customerDataSvc.getCustomersWithCallBack(listener)
  const customer = { ...customerDataSvc.getCustomerStruct(), first_name: 'Zoë', phone_number: '9900000001' }
  // A form leaves null where a field was emptied; the stored customer has to come back with ''
  // instead.
  await customerDataSvc.createCustomer({ ...customer, email: null as never, tags: ['new tag'] })
  await eventually(() => expect(customerDataSvc.getCustomersByPhone('9900000001')).toHaveLength(1))
  const [stored] = customerDataSvc.getCustomersByPhone('9900000001')
  expect(stored).toMatchObject({ name: 'Zoë', email: '', credit_balance: 0, loyalty: 0 })
  await eventually(() => expect(listener).toHaveBeenCalledTimes(2))
  expect(employeeDataSvc.getAllEmployees().map(({ name }) => name)).toEqual(['admin', 'ravi'])
  expect(supplierDataSvc.getSupplierById('4')).toHaveProperty('company_name', 'Medi Supply')
})

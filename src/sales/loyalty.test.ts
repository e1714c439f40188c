import { effectScope } from 'vue'
import { expect, it } from 'vitest'
import { loyalityServerApis } from '@/api/loyalityServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { createScope } from '@/state/scope'
import { rootState } from '@/state/rootState'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { SalesCntrlr } from './SalesCntrlr'

usePracticeShop(() => {})

it('shows what the customer of the sale has on a card, and forgets it with the customer', async () => {
  const card = { customersLoyality_id: '', person_id: '3', customersLoyality_number: '77', value: '250' }
  await loyalityServerApis.saveGiftApi({ ...card, _id: '' })
  const screen = effectScope()
  const till = screen.run(() => SalesCntrlr(createScope(rootState)))!
  await till.changeSale(
    () => salesServerApis.addCustomer2SaleApi({ customer_id: '3' }),
    till.syncServerResult,
  )
  await till.initSalesCntlr()
  await eventually(() => expect(till.newLoyaltyBalance).toBe(250))
  await till.changeSale(() => salesServerApis.cancelSalesApi(), till.syncServerResult)
  await eventually(() => expect(till.newLoyaltyBalance).toBeUndefined())
  screen.stop()
})

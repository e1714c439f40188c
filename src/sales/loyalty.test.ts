/*
 * Drives the sale screen's loyalty and gift card parts against the practice shop, from saving a
 * card to paying with it. Each test creates the screen inside an effect scope and stops it at the
 * end, so its watchers do not run on into the next test.
 */
import { effectScope } from 'vue'
import { expect, it } from 'vitest'
import { loyalityServerApis } from '@/api/loyaltyCardsServerApis'
import { salesServerApis } from '@/api/salesServerApis'
import { openPopups } from '@/frame/dialogs/popups'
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
  // Nothing is paid with the card or earned yet, so the balance is the card's full value.
  await eventually(() => expect(till.newLoyaltyBalance).toBe(250))
  await till.changeSale(() => salesServerApis.cancelSalesApi(), till.syncServerResult)
  await eventually(() => expect(till.newLoyaltyBalance).toBeUndefined())
  screen.stop()
})

it('pays with any gift card, and the rest in the way that was chosen before', async () => {
  const card = { customersLoyality_id: '', person_id: '', customersLoyality_number: 'G1', value: '50' }
  await loyalityServerApis.saveGiftApi({ ...card, _id: '' })
  const screen = effectScope()
  const till = screen.run(() => SalesCntrlr(createScope(rootState)))!
  await till.changeSale(() => salesServerApis.addItem2CartApi({ item: 3 }), till.syncServerResult)
  // No customer is set, so the card's value is not known here and the limit is Infinity: the
  // amount becomes the 118 that is due.
  till.chooseGiftCard('G1')
  expect([till.payment_type, till.amtTobeRedeemed]).toEqual(['Cash', 118])
  till.amtTobeRedeemed = 60
  till.redeemGiftCard()
  await eventually(() => expect(openPopups.at(-1)?.text).toBe('There is only 50.00 on this gift card'))
  // The refused card must leave the amount tendered at the full 118.
  expect(till.sale.amount_tendered).toBe(118)
  // Total and amount due are as they were at the failed try, so the dialog brings back the 60
  // entered then instead of proposing 118.
  void till.opencustomersLoyalityforCustomer()
  expect(till.amtTobeRedeemed).toBe(60)
  till.amtTobeRedeemed = 50
  till.redeemGiftCard()
  // 118 less the 50 on the card leaves 68, to be paid in Cash as chosen before.
  await eventually(() => expect(till.sale.amount_due).toBe(68))
  expect(till.payment_type).toBe('Cash')
  screen.stop()
})

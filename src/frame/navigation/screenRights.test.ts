/*
 * Runs mayOpen for one seller against a table of screens, each asked for once by another screen
 * and once by its address. The two answers differ only for a register from which others pick, when
 * the seller lacks the right to it.
 */
import { expect, it } from 'vitest'
import type { UserEntitlements } from '@/documents/entitlements'
import type { StateName } from './navigationStates'
import { mayOpen } from './screenRights'

/**
 * Only these two entries exist, so whatever needs reports, customers, settings or the update of
 * items has to be refused.
 */
const seller = { sales: { viewOnMenu: true }, items: { viewOnMenu: true } } as unknown as UserEntitlements

// 'app.customers' opens by menu because its module is one of those picked from, but by address it
// needs 'customers'. 'app.doctors' has an empty list of its own, which lets everybody in.
// 'app.iotItems' asks for 'items' instead of the 'reports' of its module, which still keeps
// 'app.iotHome' shut. 'app.counterPayment' needs 'paymentCounter', so the right to sales does not
// help there.
it.each<[StateName, { byMenu: boolean; byAddress: boolean }]>([
  ['app.cart', { byMenu: true, byAddress: true }],
  ['app.counterPayment', { byMenu: false, byAddress: false }],
  ['app.storeConfig', { byMenu: false, byAddress: false }],
  ['app.updateStock', { byMenu: false, byAddress: false }],
  ['app.promo', { byMenu: false, byAddress: false }],
  ['app.dbManagersAndTimeMachine', { byMenu: false, byAddress: false }],
  ['app.salerep', { byMenu: false, byAddress: false }],
  ['app.iotHome', { byMenu: false, byAddress: false }],
  ['app.iotItems', { byMenu: true, byAddress: true }],
  ['app.customers', { byMenu: true, byAddress: false }],
  ['app.doctors', { byMenu: true, byAddress: true }],
  ['app.permitted_modules', { byMenu: true, byAddress: true }],
])('lets somebody who only sells into %s: %o', (state, expected) => {
  expect({ byMenu: mayOpen(state, seller, false), byAddress: mayOpen(state, seller, true) }).toEqual(expected)
})

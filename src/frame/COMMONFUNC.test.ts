/*
 * Checks the filling of SMS templates against the merged settings, which must be set first.
 */
import { expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { rootState } from '@/state/rootState'
import { COMMONFUNC } from './COMMONFUNC'

it('fills in the capital words of an SMS, once', () => {
  rootState.mergedConfigurationsData = defaultSettings()
  rootState.mergedConfigurationsData.ownersInfo.company = 'Main shop'
  // `UPDATE` stays because only whole words count; the missing sale id becomes empty text.
  const text = COMMONFUNC.getSMSMessage('UPDATE for CUSTOMER: DATE, bill SALEID. COMPANY', {
    customer: 'DATE Rao',
    appointmentDate: new Date(2026, 4, 14, 10),
  })
  expect(text).toBe('UPDATE for DATE Rao: 2026-05-14 10:00, bill . Main shop')
})

/*
 * Checks that `salonTime` turns stored times into dates whose device-clock reading is the shop's,
 * and that `momentInShop` reverses this. The time zone is set in the shared `rootState` before
 * anything is converted.
 */
import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { momentInShop } from '@/frame/writing/shopZone'
import { rootState } from '@/state/rootState'
import { salonTime } from './salonTime'

it('shows an appointment at the same hour on devices of every zone', () => {
  const settings = (rootState.mergedConfigurationsData = defaultSettings())
  settings.dateTime.timezone = 'Pacific/Kiritimati'
  const shown = (stored: string) => dayjs(salonTime(stored)).format('D HH:mm')
  // 14 hours ahead of Greenwich.
  expect(shown('2026-05-14T10:30:00.000Z')).toBe('15 00:30')
  // 10:30 at +02:00 is 08:30 in Greenwich, and 14 hours later it is 22:30.
  expect(shown('2026-05-14T10:30:00+02:00')).toBe('14 22:30')
  // Without a zone the time is already the shop's and stays as it is.
  expect(shown('2026-05-14T10:30:00')).toBe('14 10:30')
  expect(momentInShop(salonTime('2026-05-14T10:30:00.000Z')).toISOString()).toBe('2026-05-14T10:30:00.000Z')
})

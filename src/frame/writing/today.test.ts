/*
 * Starts the day watch at 23:00 on a fake clock and lets ten hours pass: the computed day must
 * move from 14 to 15.
 */
import { expect, it, vi } from 'vitest'
import { computed } from 'vue'
import { startDays, startOfToday } from './today'

it('goes on with the next day on a screen that is left open over night', () => {
  vi.useFakeTimers({ now: new Date('2026-05-14T23:00') })
  startDays()
  const shown = computed(() => new Date(startOfToday()).getDate())
  expect(shown.value).toBe(14)
  vi.advanceTimersByTime(10 * 3_600_000)
  expect(shown.value).toBe(15)
  vi.useRealTimers()
})

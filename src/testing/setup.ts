import { afterAll, afterEach, vi } from 'vitest'
import { forgetListeners } from '@/state/events'
import { rootState } from '@/state/rootState'

afterEach(() => {
  forgetListeners()
  for (const key of Object.keys(rootState)) Reflect.deleteProperty(rootState, key)
})

// A dialog that opens as the last test ends still loads its template.
afterAll(() => vi.dynamicImportSettled())

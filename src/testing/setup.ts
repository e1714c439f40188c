import { afterAll, afterEach, vi } from 'vitest'
import { setCartUse } from '@/sales/cartUse'
import { forgetListeners } from '@/state/events'
import { rootState } from '@/state/rootState'

// Databases are tested without a page.
if (typeof document !== 'undefined') {
  const { bringScreens } = await import('@/frame/navigation/navigation')
  const { frame, notAvailable, screens } = await import('@/screens/screens')
  bringScreens(screens, frame, notAvailable)
}

afterEach(() => {
  forgetListeners()
  setCartUse()
  // What is only read from elsewhere stays.
  for (const [key, { get }] of Object.entries(Object.getOwnPropertyDescriptors(rootState)))
    if (!get) Reflect.deleteProperty(rootState, key)
})

// A dialog that opens as the last test ends still loads its template.
afterAll(() => vi.dynamicImportSettled())

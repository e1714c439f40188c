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

// A machine with other work to do is no reason to fail.
const patience = 20_000
const { waitFor, waitUntil } = vi
vi.waitFor = (check, options = patience) => waitFor(check, options)
vi.waitUntil = (check, options = patience) => waitUntil(check, options)

afterEach(() => {
  forgetListeners()
  setCartUse()
  // What is only read from elsewhere stays.
  for (const [key, { get }] of Object.entries(Object.getOwnPropertyDescriptors(rootState)))
    if (!get) Reflect.deleteProperty(rootState, key)
})

// A dialog that opens as the last test ends still loads its template.
afterAll(() => vi.dynamicImportSettled())

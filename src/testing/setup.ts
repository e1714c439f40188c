import { afterEach } from 'vitest'
import { forgetListeners } from '@/state/events'
import { rootState } from '@/state/rootState'

afterEach(() => {
  forgetListeners()
  for (const key of Object.keys(rootState)) delete (rootState as Record<string, unknown>)[key]
})

import { afterEach } from 'vitest'
import { forgetListeners } from '@/state/events'
import { rootState } from '@/state/rootState'

afterEach(() => {
  forgetListeners()
  for (const key of Object.keys(rootState)) Reflect.deleteProperty(rootState, key)
})

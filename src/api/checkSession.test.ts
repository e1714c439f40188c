import { expect, it, vi } from 'vitest'
import { go } from '@/frame/navigation/navigation'
import { rootState } from '@/state/rootState'
import { usePracticeShop } from '@/testing/practiceShop'
import { loginServerApis } from './loginServerApis'

vi.mock('@/frame/navigation/navigation')

usePracticeShop(() => {})

it('goes on with the login that the server still has, and with none that has ended', async () => {
  const { loggedInEmployeeId, userEntitlements, userRole } = rootState
  Object.assign(rootState, {
    currentState: 'app.login',
    isLoggedIn: false,
    loggedInEmployeeId: undefined,
    userEntitlements: undefined,
    userRole: undefined,
  })
  await loginServerApis.checkSession()
  expect(rootState).toMatchObject({ isLoggedIn: true, loggedInEmployeeId, userEntitlements, userRole })
  expect(go).toHaveBeenLastCalledWith('app.sales')

  await loginServerApis.logOutApi()
  await loginServerApis.checkSession()
  expect(rootState.isLoggedIn).toBe(false)
  expect(go).toHaveBeenLastCalledWith('app.login')
})

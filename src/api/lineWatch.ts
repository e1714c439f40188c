import { rootState } from '@/state/rootState'
import { configDataSvc } from './configDataSvc'
import { request } from './http'
import { inBackground } from './inBackground'

const patience = 3000

/** The device has lost its network, or found one. The shop may be reached all the same, on this very machine. */
async function ask(): Promise<void> {
  const url = configDataSvc.from('EmployeesRestApiCntrlr/getEmployeeIdRestApi')
  if (!url || !rootState.isLoggedIn) return
  // What became of the line is noted with every answer.
  await inBackground(() => request({ method: 'GET', url, timeout: patience })).catch(() => {})
}

export function startLineWatch(): void {
  for (const news of ['online', 'offline']) window.addEventListener(news, () => void ask())
}

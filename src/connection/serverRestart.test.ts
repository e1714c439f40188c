import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { configDataSvc } from '@/api/configDataSvc'
import { request } from '@/api/http'
import { rootState } from '@/state/rootState'
import { serverRestart, startServerRestart } from './serverRestart'

vi.mock('@/api/http', () => ({ request: vi.fn() }))
vi.spyOn(configDataSvc, 'from').mockReturnValue('http://shop/ping')

const answers = vi.mocked(request)
const message = () => rootState.serverRestartMessage.message

beforeEach(() => {
  vi.useFakeTimers()
  startServerRestart()
  answers.mockReset().mockRejectedValue({ status: 0 })
})
afterEach(() => vi.useRealTimers())

it('waits until the server that restarts answers again', async () => {
  answers
    .mockResolvedValueOnce({} as never)
    .mockRejectedValueOnce({})
    .mockResolvedValueOnce({} as never)
  const restart = serverRestart.restartKZServer()
  await vi.advanceTimersByTimeAsync(500)
  expect(message()).toBe('Restart successful.. wait till server starts back')
  await vi.advanceTimersByTimeAsync(500)
  await expect(restart).resolves.toBeUndefined()
  expect(message()).toBeNull()
})

it('gives up after ten requests, and reports it when the server never took the order', async () => {
  const restart = serverRestart.restartKZServer()
  const outcome = expect(restart).rejects.toThrow()
  await vi.advanceTimersByTimeAsync(9_999)
  expect(message()).toBe('Server restart failed')
  await vi.advanceTimersByTimeAsync(1)
  await outcome
  expect(answers).toHaveBeenCalledTimes(11)
  expect(message()).toBe('Wait for few more seconds.')
  await vi.advanceTimersByTimeAsync(2_000)
  expect(message()).toBeNull()
})

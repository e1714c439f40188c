import { afterEach, expect, it, vi } from 'vitest'
import { configDataSvc } from './configDataSvc'
import { ACCESS_TYPE } from './serverRecords'
import { commonServerApis, type SmsRequest } from './commonServerApis'

const sms: SmsRequest = { To: '98450', Msg: 'Welcome', Type: 'TRANS', type: 'TRANS', Multiple: false }

afterEach(() => vi.unstubAllGlobals())

it('sends the request as it is and hands back the reply, or the error body of the server', async () => {
  configDataSvc.setConnectionType(ACCESS_TYPE.OFFSITE)
  const sent = vi.fn()
  const replies = [
    Response.json({ msg: 'No credit' }),
    Response.json({ error: { message: 'Refused' } }, { status: 500 }),
  ]
  vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit) => {
    sent(method, url, JSON.parse(String(body)))
    if (!replies.length) throw new Error('no network')
    return replies.shift()
  })

  await expect(commonServerApis.sendSMS(sms)).resolves.toMatchObject({
    status: 200,
    data: { msg: 'No credit' },
  })
  await expect(commonServerApis.sendSMS(sms)).rejects.toEqual({ error: { message: 'Refused' } })
  await expect(commonServerApis.sendSMS(sms)).rejects.toBeUndefined()
  expect(sent).toHaveBeenCalledWith(
    'PUT',
    'http://localhost:3000/common/sendSMS',
    expect.objectContaining(sms),
  )
})

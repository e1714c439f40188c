import { expect, it } from 'vitest'
import { withoutSecrets } from './withoutSecrets'

it.each([
  ['password: hunter2 refused', 'password: *** refused'],
  ['{"emailPassword":"hun \\"ter2","to":"anu"}', '{"emailPassword":***,"to":"anu"}'],
  [JSON.stringify('{"password":"hunter2","to":"anu"}'), String.raw`"{\"password\":***,\"to\":\"anu\"}"`],
  ['http://admin:hunter2@10.0.0.5:5984/maindb', 'http://***@10.0.0.5:5984/maindb'],
  ['http://10.0.0.5/login?user=ravi&token=hunter2', 'http://10.0.0.5/login?user=ravi&token=***'],
  [
    `http://10.0.0.5/print?data=${encodeURIComponent('{"password":"hunter2"}')}&copies=2`,
    'http://10.0.0.5/print?data=***&copies=2',
  ],
  ['Authorization: Basic cmF2aTpodW50ZXIy', 'Authorization: *** ***'],
  ['at sell (http://localhost/src/till.ts?t=17:12:5)', 'at sell (http://localhost/src/till.ts?t=17:12:5)'],
  ['stockKey: 12', 'stockKey: 12'],
])('%s', (text, expected) => expect(withoutSecrets(text)).toBe(expected))

it('looks into records, lists, errors and circles', () => {
  const request = { url: 'http://a:b@c/', sent: [{ client_secret: 'hunter2', stockKey: 3, password: '' }] }
  const failure = Object.assign(new Error('no login for http://a:b@c/'), { request, status: 401 })
  Object.assign(request, { failure })

  const copy = withoutSecrets(failure)

  expect(copy).toMatchObject({ message: 'no login for http://***@c/', status: 401 })
  expect(copy).toHaveProperty('request.sent', [{ client_secret: '***', stockKey: 3, password: '***' }])
  expect(JSON.stringify(copy)).not.toMatch(/hunter2|a:b/)
})

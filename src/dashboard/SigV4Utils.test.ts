/*
 * Checks the signed broker address from two sides: the key derivation against a known result, and
 * the whole address against a signature worked out here with Node's crypto. The second check
 * shares no hashing code with computeUrl, so a slip in one of the two shows as a difference.
 */
import { createHash, createHmac } from 'node:crypto'
import { expect, it } from 'vitest'
import { computeUrl, SigV4Utils } from './SigV4Utils'

const secretKey = 'wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY'
const signed = (now: Date) =>
  new URL(computeUrl({ endpoint: 'ABC.iot.Example.com', accessKey: 'AKIDEXAMPLE', secretKey }, now))
const time = new Date('2024-01-02T03:04:05.678Z')

it('derives the signing key that Amazon gives as an example', () => {
  const key = SigV4Utils.getSignatureKey(secretKey, '20150830', 'us-east-1', 'iam', 'aws4_request')
  expect(Buffer.from(key).toString('hex')).toBe(
    'c4afb1cc5771d871763a393e44b703571b55cc28424d1a5e86da6ed3c154a4b9',
  )
})

it('signs the address as the broker works it out from what it gets', () => {
  const { host, pathname, search } = signed(time)
  // The signature stands last and covers the query before it, so it is cut off before the request
  // is built again.
  const [query = '', signature] = search.slice(1).split('&X-Amz-Signature=')
  expect({ host, pathname, query }).toEqual({
    host: 'abc.iot.example.com',
    pathname: '/mqtt',
    query: [
      'X-Amz-Algorithm=AWS4-HMAC-SHA256',
      'X-Amz-Credential=AKIDEXAMPLE%2F20240102%2Fus-east-1%2Fiotdevicegateway%2Faws4_request',
      'X-Amz-Date=20240102T030405Z',
      'X-Amz-Expires=86400',
      'X-Amz-SignedHeaders=host',
    ].join('&'),
  })
  const hash = (text: string) => createHash('sha256').update(text).digest('hex')
  const scope = '20240102/us-east-1/iotdevicegateway/aws4_request'
  const request = `GET\n/mqtt\n${query}\nhost:${host}\n\nhost\n${hash('')}`
  const sign = (key: string | Uint8Array<ArrayBuffer>, text: string) =>
    createHmac('sha256', key).update(text).digest()
  // Each part of the scope is signed with the result of the one before: day, region, service,
  // closing word. Another order gives another key.
  const key = scope
    .split('/')
    .reduce((key, part) => new Uint8Array(sign(key, part)), new TextEncoder().encode(`AWS4${secretKey}`))
  const text = `AWS4-HMAC-SHA256\n20240102T030405Z\n${scope}\n${hash(request)}`
  expect(signature).toBe(sign(key, text).toString('hex'))
})

import { hmac } from '@noble/hashes/hmac.js'
import { sha256 as digest } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import type { DeviceConnectOptions } from '@/platform/APPCONFIG'

const mac = (key: Uint8Array, text: string) => hmac(digest, key, utf8ToBytes(text))

/** Not by the browser's own means: pages that come over plain HTTP have none. */
export const SigV4Utils = {
  sha256: (text: string): string => bytesToHex(digest(utf8ToBytes(text))),
  sign: (key: Uint8Array, text: string): string => bytesToHex(mac(key, text)),

  getSignatureKey: (secretKey: string, ...scope: string[]): Uint8Array =>
    scope.reduce(mac, utf8ToBytes(`AWS4${secretKey}`)),
}

const algorithm = 'AWS4-HMAC-SHA256'
const secondsValid = 86_400

/** The broker's address, signed for a day. It opens the broker to whoever reads it: it belongs into no log. */
export function computeUrl(
  { endpoint, accessKey, secretKey, regionName = 'us-east-1' }: DeviceConnectOptions,
  now = new Date(),
): string {
  const host = endpoint.toLowerCase()
  const time = now.toISOString().replace(/\.\d+|[-:]/g, '')
  const scope = [time.slice(0, 8), regionName, 'iotdevicegateway', 'aws4_request']
  const query = [
    `X-Amz-Algorithm=${algorithm}`,
    `X-Amz-Credential=${encodeURIComponent([accessKey, ...scope].join('/'))}`,
    `X-Amz-Date=${time}`,
    `X-Amz-Expires=${secondsValid}`,
    'X-Amz-SignedHeaders=host',
  ].join('&')
  const { sha256, sign, getSignatureKey } = SigV4Utils
  const request = ['GET', '/mqtt', query, `host:${host}\n`, 'host', sha256('')].join('\n')
  const text = [algorithm, time, scope.join('/'), sha256(request)].join('\n')
  return `wss://${host}/mqtt?${query}&X-Amz-Signature=${sign(getSignatureKey(secretKey, ...scope), text)}`
}

/*
 * Pins down which typed addresses pass both address checks, and how a page address splits into
 * server, port and app name. Table rows feed the pure functions directly, so no server or screen
 * is involved.
 */
import { expect, it } from 'vitest'
import { isIPv4Address, validateURL } from './addressChecks'
import { serverOfPage } from './ServerSelectCntrlr'

const isReadyOnPhone = (address: string) => isIPv4Address(address) && validateURL(`http://${address}:3004`)

it.each([
  ['192.0.2.20', true],
  ['127.0.0.1', true],
  ['192.0.002.020', false],
  ['0.10.10.10', false],
  ['192.0.2', false],
  ['192.0.2.256', false],
  ['192.0.2.20/x', false],
  ['localhost', false],
  ['', false],
])('a phone connects to the address "%s": %s', (address, expected) => {
  expect(isReadyOnPhone(address)).toBe(expected)
})

// The closing "!" fits no part of the pattern, so the match fails only after every way of
// splitting the text was tried.
it('validates a long wrong address in no time', () => {
  const start = performance.now()
  validateURL(`http://${'a'.repeat(5000)}!`)
  validateURL(`http://192.0.2.20${'/a'.repeat(3000)}!`)
  expect(performance.now() - start).toBeLessThan(200)
})

it.each([
  [
    'http://192.0.2.20:3004/mobileApp_pharmacy',
    { serverIp: '192.0.2.20', port: '3004', appName: 'pharmacy' },
  ],
  [
    'http://192.0.2.20:3000/mobileApp_retail#/app/servers',
    { serverIp: '192.0.2.20', port: '3000', appName: 'retail' },
  ],
  ['http://192.0.2.20/mobileApp_pharmacy', undefined],
  ['http://127.0.0.1:5173/#/app/servers', undefined],
])('takes the server out of the page address %s', (address, server) => {
  expect(serverOfPage(address)).toEqual(server)
})

/*
 * Checks that only a plain PNG-like prefix is cut from image text, and that file bytes survive
 * encoding and decoding.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { fileUtilsSvc } from './fileUtilsSvc'

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['data:image/png;base64,iVBO', 'iVBO'],
  ['data:image/svg+xml;base64,PHN2', 'data:image/svg+xml;base64,PHN2'],
  ['iVBO', 'iVBO'],
])('%s', (text, rest) => expect(fileUtilsSvc.getNormalizedImageBase64(text)).toBe(rest))

it('carries every byte of a file through text', async () => {
  // All 256 byte values, since those above 127 would be damaged by a detour through UTF-8.
  const bytes = Uint8Array.from({ length: 256 }, (_, byte) => byte)
  vi.stubGlobal('desktopShell', { files: { read: async () => new Blob([bytes]) } })
  const text = await fileUtilsSvc.encodeToBase64('/shop/syrup.png')
  expect(fileUtilsSvc.decodeFromBase64(text)).toEqual(bytes)
})

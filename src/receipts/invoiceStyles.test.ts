/*
 * Builds styles from the default settings with a few changes, or from almost none, and checks
 * single regions of the result.
 */
import { expect, it } from 'vitest'
import { defaultSettings } from '@/documents/defaultSettings'
import { invoiceStyles } from './invoiceStyles'

/**
 * The changes are spread last, so they win over the defaults.
 */
const stylesWith = (changes: object) => invoiceStyles({ ...defaultSettings().invoiceSettings, ...changes })

it('frames the page or the body, never both', () => {
  expect(stylesWith({}).bodyStyle.border).toBe('none')
  expect(stylesWith({}).pageBorderStyle).toMatchObject({ display: 'block', border: '0.2mm solid black' })
  // The body gets its frame only once the page border is off, although showBorder is on in both
  // cases.
  expect(stylesWith({ pageBorder: false }).bodyStyle.border).toBe('solid 0.2mm black')
})

// Zero counts as no width, as a number and as text.
it.each([
  ['auto', 'auto'],
  [0, 'auto'],
  ['0', 'auto'],
  [72, '72mm'],
])('makes the body of the width %s', (bodyWidthPerc, width) => {
  expect(stylesWith({ bodyWidthPerc }).bodyStyle.width).toBe(width)
})

it('keeps 2 px for a logo that is not shown', () => {
  const { logoStyle } = stylesWith({ showLogo: false, spaceAfterLogo: 5 })
  expect(logoStyle).toMatchObject({ height: '2px', 'margin-bottom': 0, opacity: '0' })
})

it('leaves out what a terminal with nothing but a printer does not say', () => {
  // No titleFontSize is given, so no font size is expected.
  expect(invoiceStyles({ salesPrinter: 'Counter 2' }).titleStyle).toEqual({
    'text-transform': 'uppercase',
    'text-align': 'center',
    display: 'none',
  })
})

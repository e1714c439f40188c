/*
 * Searches the raw text of the sources, loaded as strings on import, for object literals spread in
 * place.
 */
import { expect, it } from 'vitest'

const files = import.meta.glob<string>(['./**/*.{ts,vue}', '../{server,e2e,bench}/**/*.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** `...{`, and after a condition `...(is(it) && {` or `...(is(it) ? {`; over several lines, too. */
const spreadRecord = /\.{3}\s*(\(?|\(([^(){}]|\(([^()]|\([^()]*\))*\))*(&&|\|\||[?:])\s*\(?)\{.*/g

it('spreads no record that is written on the spot: the compiler would not see a misspelt field in it', () => {
  const spread = Object.entries(files).flatMap(([file, text]) =>
    [...text.matchAll(spreadRecord)].map(([code]) => `${file}: ${code}`),
  )
  // Comparing with an empty list makes a failure print each file with the offending code.
  expect(spread).toEqual([])
})

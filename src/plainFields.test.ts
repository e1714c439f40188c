import { expect, it } from 'vitest'

const files = import.meta.glob<string>(['./**/*.{ts,vue}', '../{server,e2e,bench}/**/*.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

it('spreads no record that is written on the spot: the compiler would not see a misspelt field in it', () => {
  const spread = Object.entries(files).flatMap(([file, text]) =>
    [...text.matchAll(/.*\.{3}\s*\(?\{.*/g)].map(([line]) => `${file}: ${line.trim()}`),
  )
  expect(spread).toEqual([])
})

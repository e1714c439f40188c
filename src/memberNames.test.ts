import { expect, it } from 'vitest'

const files = import.meta.glob<string>(['./**/*.ts', '!./**/*.test.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
})
const texts = Object.entries(files)

/** What each file adds to a large screen: `interface SaleScreen extends Payments {}`. */
const members = new Set(
  texts.flatMap(([, text]) =>
    [...text.matchAll(/interface \w+(?:Screen|Scope) extends (\w+) \{\}/g)].flatMap(([, added]) => {
      const [, body = ''] =
        text.match(new RegExp(`export interface ${added}\\b[^{]*{\\n(.*?)\\n}`, 's')) ?? []
      return [...body.matchAll(/^ {2}(?:readonly )?(\w+)\??[(:]/gm)].map(([, member]) => member!)
    }),
  ),
)

it('exports nothing by the name of a member: a screen may have another one in its place', () => {
  const twins = texts.flatMap(([file, text]) =>
    [...text.matchAll(/^export (?:async )?(?:function|const) (\w+)/gm)]
      .filter(([, name]) => members.has(name!))
      .map(([, name]) => `${file}: ${name}`),
  )
  expect([...members]).toContain('changeSale')
  expect(twins).toEqual([])
})

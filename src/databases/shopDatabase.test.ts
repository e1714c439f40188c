// @vitest-environment node
import { afterEach, describe, expect, it, vi } from 'vitest'
import { ShopDatabase } from './shopDatabase'

afterEach(() => vi.unstubAllGlobals())

/**
 * The name is chosen to mislead a reader of pieces: `é` takes two bytes, which may arrive apart,
 * and `},` looks like the end of an entry. The list within each document adds brackets of its own.
 */
const docs = [1, 2, 3].map((number) => ({ _id: `item_${number}`, name: 'Café },', taxes: [{ id: 1 }] }))
const rows = docs.map((doc) => ({ id: doc._id, doc }))
const range = { from: 'item_', to: 'item_\uffff' }
const shop = new ShopDatabase({ couchUrl: 'http://shop/maindb', couchInfo: { username: '', password: '' } })

/** A few bytes at a time. */
async function read(answer: string, list: () => AsyncIterable<object[]>): Promise<object[]> {
  const bytes = new TextEncoder().encode(answer)
  const body = new ReadableStream({
    start(stream) {
      // An answer of 16 bytes comes as 7, 7 and 2.
      for (let at = 0; at < bytes.length; at += 7) stream.enqueue(bytes.slice(at, at + 7))
      stream.close()
    },
  })
  vi.stubGlobal('fetch', async () => new Response(body))
  const found: object[] = []
  for await (const some of list()) found.push(...some)
  return found
}

/**
 * Two entries give a feed, the first with its comma, a feed, the second and a feed. No entries
 * leave just two feeds, thus an empty line within the brackets.
 */
const inLines = (entries: object[], feed: string) =>
  feed + entries.map((entry) => JSON.stringify(entry)).join(`,${feed}`) + feed

// The first two forms are handed on line by line; the other three are parsed only once the answer
// has ended.
describe.each<[string, (name: string, entries: object[]) => string]>([
  ['an entry on each line', (name, entries) => `{"${name}":[${inLines(entries, '\n')}]}`],
  ['a line feed at the end', (name, entries) => `{"${name}":[${inLines(entries, '\r\n')}],\r\n"more":"x"}\n`],
  ['all in one line', (name, entries) => JSON.stringify({ total_rows: 3, [name]: entries })],
  ['one line and a line feed', (name, entries) => `${JSON.stringify({ [name]: entries })}\n`],
  ['a line for each field', (name, entries) => JSON.stringify({ [name]: entries }, null, 2)],
])('a list with %s', (_, written) => {
  it('is read, also when it is empty', async () => {
    expect(await read(written('rows', rows), () => shop.documentsIn(range))).toEqual(docs)
    expect(await read(written('docs', docs), () => shop.fieldsIn(range, ['_id']))).toEqual(docs)
    expect(await read(written('rows', []), () => shop.documentsIn(range))).toEqual([])
  })

  it('is known to be cut off, wherever that was', async () => {
    // Without the last line feed the JSON is already complete, so losing only that could not be
    // noticed.
    const whole = written('rows', rows).trimEnd()
    // Begins at 0: an answer with no text at all must fail too, and not pass for an empty list.
    for (let end = 0; end < whole.length; end++)
      await expect(read(whole.slice(0, end), () => shop.documentsIn(range))).rejects.toThrow('cut off')
  })
})

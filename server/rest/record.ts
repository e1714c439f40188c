import { Refusal } from '../failures'

/** An SMS may go to every customer of a shop, and names all their numbers in one text. */
const usualLength = 100_000
const longestName = 200
/** Above the milliseconds of any date, and below where whole numbers stop being exact. */
const largestNumber = 1e15

/** A list's own mark of the client, and what only the databases may say about a document. */
const neverStored = ['$index', '__proto__', '_attachments']
const deletionMarks = ['deleted', '_deleted']

function check(field: string, value: unknown, longestText: number): void {
  if (field.length > longestName) throw new Refusal('A name is too long')
  if (typeof value === 'number' && !(Math.abs(value) <= largestNumber))
    throw new Refusal(`The number in "${field}" is too large`)
  if (typeof value !== 'string') return
  const longest = /name$/i.test(field) ? longestName : longestText
  if (value.length > longest) throw new Refusal(`The text in "${field}" is longer than ${longest} letters`)
}

/** Reads a request's JSON text and leaves out what no request may say. All keys are asked through here. */
export function recordFrom(text: string, { keepsMarks = false, takesFile = false } = {}): object {
  const dropped = keepsMarks ? neverStored : [...neverStored, ...deletionMarks]
  try {
    const value: unknown = JSON.parse(text || '{}', (field, part: unknown) => {
      if (dropped.includes(field)) return undefined
      check(field, part, takesFile ? Infinity : usualLength)
      return part
    })
    if (typeof value === 'object' && value) return value
  } catch (error) {
    if (error instanceof Refusal) throw error
  }
  throw new Refusal('The request could not be read')
}

import { Refusal } from '../failures'

/** An SMS may go to every customer of a shop, and names all their numbers in one text. */
const usualLength = 100_000
const longestName = 200
/** Above the milliseconds of any date, and below where whole numbers stop being exact. */
const largestNumber = 1e15
/** Browsers cannot store what is nested very deeply, and no device's copy would get past such a document. */
const deepest = 30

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

/** Everything in it, and in that. `JSON.parse` could ask for each part itself, but takes several times as long then. */
function clean(record: object, dropped: readonly string[], longestText: number, depth = 1): void {
  if (depth > deepest) throw new Refusal('The request is nested too deeply')
  if (Array.isArray(record)) {
    for (let place = 0; place < record.length; place++)
      checkPart('list', record[place], dropped, longestText, depth)
    return
  }
  const fields = record as Record<string, unknown>
  for (const field of Object.keys(record)) {
    if (dropped.includes(field)) delete fields[field]
    else checkPart(field, fields[field], dropped, longestText, depth)
  }
}

function checkPart(
  field: string,
  part: unknown,
  dropped: readonly string[],
  longestText: number,
  depth: number,
): void {
  if (typeof part === 'object' && part) clean(part, dropped, longestText, depth + 1)
  check(field, part, longestText)
}

/** Reads a request's JSON text and leaves out what no request may say. All keys are asked through here. */
export function recordFrom(text: string, { keepsMarks = false, takesFile = false } = {}): object {
  const dropped = keepsMarks ? neverStored : [...neverStored, ...deletionMarks]
  try {
    const value: unknown = JSON.parse(text || '{}')
    if (typeof value === 'object' && value) {
      clean(value, dropped, takesFile ? Infinity : usualLength)
      return value
    }
  } catch (error) {
    if (error instanceof Refusal) throw error
  }
  throw new Refusal('The request could not be read')
}

export type Value = string | number

const comparisons = {
  $eq: (a: Value, b: Value) => a === b,
  $gt: (a: Value, b: Value) => a > b,
  $gte: (a: Value, b: Value) => a >= b,
  $lt: (a: Value, b: Value) => a < b,
  $lte: (a: Value, b: Value) => a <= b,
}

type Limits = Partial<Record<keyof typeof comparisons, Value>>

/** Dotted field paths with the conditions that all must hold; `$and` and `$or` stand before lists of selectors. */
export interface Selector {
  [path: string]: Value | Limits | Selector[] | undefined
}

/** Reads a dotted path of many documents. Of a list within the path, it gives what stands there in each entry. */
export function readerOf(path: string): (doc: unknown) => unknown {
  const fields = path.split('.')
  return (doc) =>
    fields.reduce<any>(
      (value, field) => (Array.isArray(value) ? value.map((entry) => entry?.[field]) : value?.[field]),
      doc,
    )
}

type Test = (value: unknown) => boolean

/** A text and a number never match each other, as in the server's own database. */
function isInside(limits: Limits): Test {
  const bounds = Object.entries(limits) as [keyof Limits, Value][]
  return (value) =>
    bounds.every(([sign, limit]) => typeof value === typeof limit && comparisons[sign](value as Value, limit))
}

function testOf([path, condition]: [string, Selector[string]]): Test {
  if (Array.isArray(condition)) {
    const parts = condition.map(matches)
    return path === '$or'
      ? (doc) => parts.some((isPart) => isPart(doc))
      : (doc) => parts.every((isPart) => isPart(doc))
  }
  const isMeant = isInside(typeof condition === 'object' ? condition : { $eq: condition })
  const read = readerOf(path)
  return (doc) => {
    const value = read(doc)
    return Array.isArray(value) ? value.some(isMeant) : isMeant(value)
  }
}

/** To be made once for many documents. */
export function matches(selector: Selector): Test {
  const tests = Object.entries(selector).map(testOf)
  return (doc) => tests.every((test) => test(doc))
}

/**
 * Where an index finds the documents of a condition; which bound is open is left to `matches`. The index may know a
 * value as the step that it stands on.
 */
export function rangeOf(
  condition: Selector[string],
  stepOf: (value: Value) => Value,
): IDBKeyRange | undefined {
  if (condition === undefined || Array.isArray(condition)) return undefined
  const {
    $eq,
    $gt = $eq,
    $gte = $gt,
    $lt = $eq,
    $lte = $lt,
  } = typeof condition === 'object' ? condition : { $eq: condition }
  const [from, to] = [$gte, $lte].map((limit) => (limit === undefined ? limit : stepOf(limit)))
  if (from !== undefined && to !== undefined) return IDBKeyRange.bound(from, to)
  if (from !== undefined) return IDBKeyRange.lowerBound(from)
  return to === undefined ? undefined : IDBKeyRange.upperBound(to)
}

/** The document with these fields only, each at its place. */
export function withFields(doc: object, paths: readonly string[]): object {
  const picked = {}
  for (const path of paths) {
    const names = path.split('.')
    const value = readerOf(path)(doc)
    if (value === undefined) continue
    const last = names.pop()!
    const place = names.reduce<any>((part, name) => (part[name] ??= {}), picked)
    place[last] = value
  }
  return picked
}

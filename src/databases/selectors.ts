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

/** Of a list within the path, what stands there in each entry. */
export const valueAt = (doc: unknown, path: string): unknown =>
  path
    .split('.')
    .reduce<any>(
      (value, field) => (Array.isArray(value) ? value.map((entry) => entry?.[field]) : value?.[field]),
      doc,
    )

/** A text and a number never match each other, as in the server's own database. */
function isInside(value: unknown, limits: Limits): boolean {
  return Object.entries(limits).every(
    ([sign, limit]) =>
      typeof value === typeof limit && comparisons[sign as keyof Limits](value as Value, limit),
  )
}

export const isMatch = (doc: unknown, selector: Selector): boolean =>
  Object.entries(selector).every(([path, condition]) => {
    if (path === '$or') return (condition as Selector[]).some((part) => isMatch(doc, part))
    if (Array.isArray(condition)) return condition.every((part) => isMatch(doc, part))
    const limits = typeof condition === 'object' ? condition : { $eq: condition }
    return [valueAt(doc, path)].flat().some((value) => isInside(value, limits))
  })

/**
 * Where an index finds the documents of a condition; which bound is open is left to `isMatch`. The index may know a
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
    const value = valueAt(doc, path)
    if (value === undefined) continue
    const last = names.pop()!
    const place = names.reduce<any>((part, name) => (part[name] ??= {}), picked)
    place[last] = value
  }
  return picked
}

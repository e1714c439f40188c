/**
 * For sums, rows and the like by names that people or other machines have given. An ordinary object knows "constructor"
 * before anybody has entered it, and takes what stands under "__proto__" for its ancestor.
 */
export const byNames = <Value>(): Record<string, Value> => Object.create(null) as Record<string, Value>

/** What a stored record has under such a name itself. */
export const ownOf = <Value>(record: Record<string, Value>, name: string): Value | undefined =>
  Object.hasOwn(record, name) ? record[name] : undefined

/** Each value changed, under its name. */
export const mapped = <Name extends string, From, To>(
  record: Record<Name, From>,
  change: (value: From, name: Name) => To,
) =>
  Object.fromEntries(
    Object.entries<From>(record).map(([name, value]) => [name, change(value, name as Name)]),
  ) as Record<Name, To>

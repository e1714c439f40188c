const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/**
 * A form as it is sent: what was changed since it was opened, on the document as it is now. Another till may have
 * changed other fields meanwhile.
 */
export function onCurrent<Form extends object>(typed: Form, opened: Form, current: Form = opened): Form {
  const fields = Object.keys({ ...opened, ...typed }) as (keyof Form)[]
  const changed = fields.filter((field) => !isSame(typed[field], opened[field]))
  return { ...current, ...Object.fromEntries(changed.map((field) => [field, typed[field]])) }
}

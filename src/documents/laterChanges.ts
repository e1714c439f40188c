const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

/** What was typed since the form was opened. */
export const changedFields = <Form extends object>(typed: Form, opened: Form) =>
  (Object.keys({ ...opened, ...typed }) as (keyof Form)[]).filter(
    (field) => !isSame(typed[field], opened[field]),
  )

/**
 * A form as it is sent: what was changed since it was opened, on the document as it is now. Another till may have
 * changed other fields meanwhile.
 */
export function onCurrent<Form extends object>(typed: Form, opened: Form, current: Form = opened): Form {
  const changed = changedFields(typed, opened).map((field) => [field, typed[field]])
  return { ...current, ...Object.fromEntries(changed) }
}

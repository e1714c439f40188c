type Timer = ReturnType<typeof setTimeout>

const timers = new WeakMap<object, Map<string, Timer>>()

/** Puts a text into a field for a while. Another one that follows has its own time. */
export function showForAWhile<Field extends string>(
  record: Partial<Record<Field, string>>,
  field: Field,
  text: string,
  duration: number,
): void {
  const running = timers.get(record) ?? new Map<string, Timer>()
  timers.set(record, running)
  clearTimeout(running.get(field))
  record[field] = text
  running.set(
    field,
    setTimeout(() => (record[field] = ''), duration),
  )
}

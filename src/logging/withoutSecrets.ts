const secretNames =
  'passw|pwd|secret|token|credential|authori[sz]ation|cookie|signature|(?:api|access|private|auth|client)[-_ ]?key'

const secretName = new RegExp(`${secretNames}|^key$`, 'i')

const userInfo = /\/\/[^\s/?#]+@/g
const loginHeader = /\b(Basic|Bearer)\s+[\w.~+/=-]+/gi
const queryField = /([?&])([^=?&\s]+)=([^&#\s"']*)/g

/** `password: x`, `"password":"x"` and the same inside JSON text that was itself written as JSON. */
const namedValue = new RegExp(
  String.raw`((?:${secretNames})[\w.-]*(?:\\*["'])?\s*[:=]\s*)(?:(\\*)(["'])[^]*?(?<!\\)\2\3|[^\s&]+)`,
  'gi',
)

const hidden = '***'

/** A copy for the log: no passwords, keys or addresses with a login, however deep they lie. */
export function withoutSecrets(value: unknown, above: object[] = []): unknown {
  if (typeof value === 'string') return textWithoutSecrets(value)
  if (typeof value !== 'object' || value === null) return value
  if (above.includes(value)) return '(itself)'
  const inside = (entry: unknown) => withoutSecrets(entry, [...above, value])

  if (Array.isArray(value)) return value.map(inside)
  if ('toJSON' in value && typeof value.toJSON === 'function') return inside(value.toJSON())
  return Object.fromEntries(
    fieldsOf(value).map(([name, entry]) => [name, secretName.test(name) ? hidden : inside(entry)]),
  )
}

/** Errors hide what they say from a plain enumeration. */
const fieldsOf = (value: object): [string, unknown][] =>
  value instanceof Error
    ? Object.entries({ ...value, message: value.message, stack: value.stack })
    : Object.entries(value)

const textWithoutSecrets = (text: string): string =>
  text
    .replace(userInfo, `//${hidden}@`)
    .replace(loginHeader, `$1 ${hidden}`)
    .replace(queryField, (field, mark: string, name: string, value: string) =>
      secretName.test(name) || holdsSecret(decoded(value)) ? `${mark}${name}=${hidden}` : field,
    )
    .replace(namedValue, `$1${hidden}`)

const holdsSecret = (text: string): boolean => textWithoutSecrets(text) !== text

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

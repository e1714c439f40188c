import { moneyText } from './writing/moneyText'

/** The position that parts type and key; design documents, which begin with "_", have neither. */
export const typeEnd = (id: string) => Math.max(id.indexOf('_'), 0)

function clone<T>(value: T): T
function clone(value: unknown): unknown {
  if (Array.isArray(value)) return value.map((entry) => clone(entry))
  if (value instanceof Date) return new Date(value)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, clone(entry)]))
}

/** Money by the settings in force, types of documents, and copies. */
export const utilsSvc = {
  to_currency2: (value: number): string => moneyText(value),

  /** "category" of "category_4". */
  getConfigType: (id: string): string => id.slice(0, typeEnd(id)),

  /** Deep, so that a change of the copy never reaches the document that a live collection holds. */
  clone,
}

type Values = Record<string, unknown>

/** Small operations on records, which are changed in place. */
export const helperSvc = {
  deleteIfNotNull(key: string, record: Values): void {
    if (record[key]) delete record[key]
  },
  deleteKeyIfExist(key: string, record: Values): void {
    delete record[key]
  },
  deleteIfNoValue(key: string, record: Values): void {
    if (!record[key]) delete record[key]
  },
  getArrayLength: (list?: unknown[]): number => list?.length ?? 0,
  assignIfTrue: <T>(value: T, fallback: T): T => value || fallback,

  /** Lists and instances of classes count as empty, whatever they hold. */
  isEmptyObject: (value: unknown): boolean =>
    typeof value !== 'object' ||
    value === null ||
    Object.getPrototypeOf(value) !== Object.prototype ||
    !Object.keys(value).length,

  convertObjectToArray: <T>(record: Record<string, T>): T[] => Object.values(record),
}

/** The text that barcode numbers are looked through for: without check digit and leading zeros. */
export function numberKey(text: string): string {
  const code = /^(\d{7}|\d{13})\d?$/.exec(text)?.[1]
  return code ? String(Number(code)) : text
}

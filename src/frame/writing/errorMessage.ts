/** The error's own message, else the one its reply carries, else the text itself. */
export function messageOf(error: unknown): string {
  if (typeof error === 'string') return error
  const { message, data } = (error ?? {}) as { message?: string; data?: { message?: string } }
  return message || data?.message || 'Unknown message'
}

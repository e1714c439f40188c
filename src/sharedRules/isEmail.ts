/**
 * Accepts exactly one @ with something on either side and no whitespace, so "a@b" passes.
 */
export const isEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+$/.test(text)

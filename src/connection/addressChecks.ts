/*
 * Judges addresses in two independent ways: by splitting and counting the parts of a bare IPv4
 * address, and by matching a whole URL against one pattern joined from the pieces below.
 */
import { configDataSvc } from '@/api/configDataSvc'

/** Four decimal numbers of 0 to 255; off the phone also "localhost". */
export function isIPv4Address(address: string): boolean {
  if (address === 'localhost' && !configDataSvc.isAppRunOnMobileDevice()) return true
  const parts = address.split('.')
  return parts.length === 4 && parts.every((part) => /^\d+$/.test(part) && Number(part) <= 255)
}

/**
 * No leading zeros: "20" matches, "020" does not, although isIPv4Address takes both.
 */
const byte = '(?:25[0-5]|2[0-4]\\d|1\\d\\d|[1-9]?\\d)'
const dottedHost = `(?!0\\.)${byte}(?:\\.${byte}){3}`
const topLevel = '(?:com|edu|gov|int|mil|net|org|biz|arpa|info|name|pro|aero|coop|museum|[a-zA-Z]{2})'
const namedHost = `(?:[a-zA-Z\\d-]+\\.)+${topLevel}`
const userInfo = '(?:[a-zA-Z\\d.-]+(?::[a-zA-Z\\d.&%$-]+)*@)*'
const path = "(?:/(?:$|[a-zA-Z\\d.,?'\\\\+&%$#=~_-]+))*"
const url = new RegExp(`^(?:https?|ftp)://${userInfo}(?:${dottedHost}|${namedHost})(?::\\d+)*${path}$`)

/**
 * An address containing "localhost" anywhere skips the pattern.
 */
export const validateURL = (address: string): boolean => address.includes('localhost') || url.test(address)

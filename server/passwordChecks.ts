import { setTimeout as pause } from 'node:timers/promises'
import { Refusal } from './failures'
import type { Registers } from './storage/registers'

const freeFailures = 5
const longestWait = 30_000
/** Clients that hear nothing for longer ask again, which would be a further failure. */
const longestSilence = 5000
const forgottenAfter = 60 * 60 * 1000
/** Of one address, being checked or waiting for it. */
const mostAtOnce = 10

interface Failures {
  count: number
  last: number
}

/**
 * Passwords are checked beside the shop's work, one at a time: each costs a processor the time of many requests. Whoever
 * goes on failing for a name waits ever longer; everybody else, and the same name from another address, does not.
 */
export class PasswordChecks {
  private readonly failures = new Map<string, Failures>()
  private readonly waiting = new Map<string, number>()
  private readonly lastOf = new Map<string, Promise<unknown>>()
  private lastCheck: Promise<unknown> = Promise.resolve()

  constructor(private readonly registers: Registers) {}

  /** Resolves with what proves the password when the login begins, or with nothing. */
  async prove(login: string, password: string, address: string): Promise<string | undefined> {
    const waiting = this.waiting.get(address) ?? 0
    if (waiting >= mostAtOnce) {
      // Not at once: whoever floods the shop would only come back sooner.
      await pause(1000, undefined, { ref: false })
      throw new Refusal('Too many logins at once: please wait a little', 429)
    }
    this.waiting.set(address, waiting + 1)
    const pair = JSON.stringify([login, address])
    // Attempts that are sent together wait for each other too.
    const attempt = (this.lastOf.get(pair) ?? Promise.resolve()).then(() =>
      this.attempt(pair, login, password),
    )
    const settled = attempt.catch(() => undefined)
    this.lastOf.set(pair, settled)
    try {
      return await attempt
    } finally {
      if (this.lastOf.get(pair) === settled) this.lastOf.delete(pair)
      const left = this.waiting.get(address)! - 1
      if (left) this.waiting.set(address, left)
      else this.waiting.delete(address)
    }
  }

  private async attempt(pair: string, login: string, password: string): Promise<string | undefined> {
    const { count, last } = this.failures.get(pair) ?? { count: 0, last: 0 }
    if (count >= freeFailures) {
      const wait = Math.min(longestWait, 1000 * 2 ** (count - freeFailures))
      const left = Math.max(0, last + wait - Date.now())
      if (left > longestSilence) {
        const seconds = Math.ceil(left / 1000)
        throw new Refusal(`Too many wrong passwords: please try again in ${seconds} seconds`, 429)
      }
      await pause(left, undefined, { ref: false })
    }
    const check = this.lastCheck.then(() => this.registers.prove(login, password))
    this.lastCheck = check.catch(() => undefined)
    const proof = await check
    // Entered anew, so that the oldest stand first.
    this.failures.delete(pair)
    if (proof) return proof
    this.failures.set(pair, { count: count + 1, last: Date.now() })
    console.warn(`Login failed, attempt ${count + 1}: ${pair.slice(0, 200)}`)
    for (const [old, failed] of this.failures) {
      if (failed.last > Date.now() - forgottenAfter) break
      this.failures.delete(old)
    }
    return undefined
  }
}

/** Answers take their time, and name whole seconds only. */
const tolerance = 60_000

/** How far this device's clock is behind the shop's. */
let behind = 0

/** The shop's time: a sale belongs to the shop's day, also on a device whose clock is wrong. */
export const shopClock = {
  now: () => Date.now() + behind,
  /** Reads the date that every answer of the server carries; a browser may hide it. */
  follow(date: string | null): void {
    const difference = Date.parse(date ?? '') - Date.now()
    if (!Number.isNaN(difference)) behind = Math.abs(difference) > tolerance ? difference : 0
  },
}

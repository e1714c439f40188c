/** The kinds of shop, each with the port that its server is known by. */
export const appTypes = {
  retail: { port: 3000 },
  restaurant: { port: 3001 },
  lodging: { port: 3002 },
  petrolbunk: { port: 3003 },
  pharmacy: { port: 3004 },
  crm: { port: 3006 },
} as const

export type AppType = keyof typeof appTypes

export const isAppType = (text: string): text is AppType => Object.hasOwn(appTypes, text)

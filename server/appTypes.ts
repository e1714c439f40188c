import type { AppType } from '@/platform/APPCONFIG'

/** The kinds of shop, each with the port that its server is known by. */
export const appTypes = {
  retail: { port: 3000 },
  restaurant: { port: 3001 },
  lodging: { port: 3002 },
  petrolbunk: { port: 3003 },
  pharmacy: { port: 3004 },
  crm: { port: 3006 },
} satisfies Record<AppType, { port: number }>

/** What a practice shop can be opened as. A salon is a retail shop that takes appointments. */
export type ShopKind = AppType | 'salon'

export const shopKinds: ShopKind[] = [...(Object.keys(appTypes) as AppType[]), 'salon']

export const appTypeOf = (kind: ShopKind): AppType => (kind === 'salon' ? 'retail' : kind)

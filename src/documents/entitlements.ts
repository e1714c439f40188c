/** One module of the permission tree; beside these stand its actions, each with `allowed`. */
export interface ModuleRights {
  desc: string
  allowAll: boolean
  allowNone: boolean
  viewOnMenu: boolean
  [action: string]: unknown
}

export type UserEntitlements = Record<string, ModuleRights | undefined>

/** `allowed` of an action; a missing module or action counts as not allowed. */
export const isAllowed = (rights: UserEntitlements | undefined, module: string, action: string): boolean =>
  !!(rights?.[module]?.[action] as { allowed?: boolean } | undefined)?.allowed

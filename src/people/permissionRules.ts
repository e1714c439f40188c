import { hasRight, type ModuleRights, type Right, type UserEntitlements } from '@/documents/entitlements'

/** One thing that may be allowed in a module. What else it holds is read by screens, and follows it. */
interface Action {
  allowed?: boolean
  viewOnMenu?: boolean
  /** The sales screens read the right to see past sales here. */
  view?: { allowed: boolean }
}

/** By name: everything in an entry that is not one of its flags. */
export const actionsOf = (entry: ModuleRights): [string, Action][] =>
  Object.entries(entry).filter((member): member is [string, Action] => member[1] instanceof Object)

function setAllowed(action: Action, allowed: boolean): void {
  action.allowed = allowed
  if (action.view) action.view.allowed = allowed
  if ('viewOnMenu' in action) action.viewOnMenu = allowed
}

function setAll(entry: ModuleRights, allowed: boolean): void {
  entry.viewOnMenu = allowed
  for (const [, action] of actionsOf(entry)) setAllowed(action, allowed)
}

const isAnyAllowed = (entry: ModuleRights): boolean =>
  entry.allowAll || actionsOf(entry).some(([, { allowed }]) => allowed === true)

/** What the boxes of the rights editor do; a module is on the menu while anything in it is allowed. */
export const permissionRules = {
  /** Taking it back leaves each action as it is, to be changed by itself. */
  allowAll(entry: ModuleRights, isOn: boolean): void {
    entry.allowAll = isOn
    if (isOn) {
      entry.allowNone = false
      setAll(entry, true)
    } else entry.viewOnMenu = isAnyAllowed(entry)
  },

  allowNone(entry: ModuleRights, isOn: boolean): void {
    entry.allowNone = isOn
    if (!isOn) return
    entry.allowAll = false
    setAll(entry, false)
  },

  allow(entry: ModuleRights, action: Action, isOn: boolean): void {
    setAllowed(action, isOn)
    // Nobody changes what they cannot open.
    const { view, update, delete: remove } = entry as Partial<Record<string, Action>>
    const changes = [update, remove].filter((change) => change !== undefined)
    if (view && isOn && changes.includes(action)) setAllowed(view, true)
    if (action === view && !isOn) for (const change of changes) setAllowed(change, false)
    entry.viewOnMenu = isAnyAllowed(entry)
  },
}

/** Takes out of a tree what somebody may not do themselves: nobody can give that. */
export function limitTo(rights: UserEntitlements, tree: UserEntitlements): void {
  for (const [module, entry] of Object.entries(tree) as [string, ModuleRights][]) {
    const may = (action?: string) => hasRight(rights, (action ? `${module}.${action}` : module) as Right)
    if (!may()) permissionRules.allowNone(entry, true)
    else if (entry.allowAll && !may('*')) permissionRules.allowAll(entry, false)
    for (const [name, action] of actionsOf(entry))
      if (action.allowed && !may(name)) permissionRules.allow(entry, action, false)
  }
}

/** Modules and profiles are called by their keys. */
export const capitalized = (key: string): string => key.charAt(0).toUpperCase() + key.slice(1)

import { hasRight } from '@/documents/entitlements'
import { showPopup } from '@/frame/dialogs/popups'
import { warnAloud } from '@/frame/keys/scans'
import { go, goFromHere, stateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { itemDataSvc } from './itemDataSvc'
import { rootState } from '@/state/rootState'
import type { ItemRecord } from './itemRecords'

/** The Items screen is opened to have an item made: the screen that follows takes it. */
export interface ItemRequest {
  /** What was searched for in vain. */
  barcode?: string
  backTo: StateName
  /** It has just arrived: the purchase that asks for it brings it into stock. */
  isBought?: boolean
}

declare module '@/frame/navigation/navigation' {
  interface StateParams {
    itemRequest?: ItemRequest
    madeItemId?: number
  }
}

/** Nobody knows what was searched for: only those who may add items are asked whether to. */
export async function askForNewItem(text: string, question: string): Promise<boolean> {
  if (hasRight(rootState.userEntitlements, 'items.create'))
    return !!(await showPopup({ title: 'Warning', text: question }))
  warnAloud(`No item of the shop is called ${text}, or has this number`)
  return false
}

export const requestItem = (itemRequest: ItemRequest) => go('app.items', { itemRequest })

/** Without an item when nobody made one. It is known to the next screen, unless the shop's data comes very slowly. */
export async function answerRequest({ backTo }: ItemRequest, madeItemId?: number): Promise<void> {
  const go = goFromHere()
  if (madeItemId) await itemDataSvc.arrivalOf(madeItemId)
  await go(backTo, { madeItemId })
}

/** What was made for the screen that opens. */
export function takeMadeItem(): ItemRecord | undefined {
  const { madeItemId } = stateParams()
  return madeItemId ? itemDataSvc.getItemByItemId(madeItemId) : undefined
}

import { go, goFromHere, stateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { itemDataSvc } from './itemDataSvc'
import type { ItemRecord } from './itemRecords'

/** The Items screen is opened to have an item made: the screen that follows takes it. */
export interface ItemRequest {
  /** What was searched for in vain. */
  barcode?: string
  backTo: StateName
}

declare module '@/frame/navigation/navigation' {
  interface StateParams {
    itemRequest?: ItemRequest
    madeItemId?: number
  }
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

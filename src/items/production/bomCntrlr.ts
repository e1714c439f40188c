/*
 * Sets up the screen where a prepared item is picked to edit its recipe. The picker filters by
 * ItemType and starts on its first category. Picking an item leaves its _id in COMMONFUNC before
 * going to app.createBom, because createBomCntrlr reads it from there.
 */
import { COMMONFUNC } from '@/frame/COMMONFUNC'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go } from '@/frame/navigation/navigation'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { createGoodsPicker } from '../goodsPicker'
import type { ItemRecord } from '../itemRecords'

export type BomListScope = ReturnType<typeof bomCntrlr>

/** The dishes, each with or without its bill of materials. */
export function bomCntrlr(screen: RootState) {
  rootState.goBack = () => go('app.items')
  const picker = createGoodsPicker(({ ItemType }) => ItemType === 'Prepared')
  picker.showCategory(picker.categories[0]?.id)

  return install(installCommonToolkit(screen), {
    picker,
    goToCreateBom({ _id }: ItemRecord): void {
      COMMONFUNC.setSelectedBom({ _id })
      void go('app.createBom')
    },
    goToAddItems: () => void go('app.items'),
  })
}

import { onScopeDispose, watch } from 'vue'
import { startOfToday } from '@/frame/writing/today'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { deviceService } from './deviceService'
import { shopQuestion, type ShopQuestion } from './shopQuestion'
import { summaryCommand, type SalesSummary } from './todaysSales'

/** What both homes show. */
export interface HomeScope extends RootState {
  salesSummary?: SalesSummary
  flipped?: boolean
  question?: ShopQuestion
  isShopMissing?: boolean
}

/** The owner's home away from the shop. Whoever opens it connects this phone to the shop for all remote screens. */
export function iotHomeCntrlr(screen: RootState): HomeScope {
  const question = shopQuestion<SalesSummary[]>((answer) => {
    scope.flip()
    scope.salesSummary = answer[0]
  })
  onScopeDispose(question.stop)

  const scope = install(screen, {
    question,
    salesSummary: undefined as SalesSummary | undefined,
    flipped: false,
    flip: () => void (scope.flipped = !scope.flipped),
  })

  async function enter(): Promise<void> {
    if (!deviceService.connected2Kassaro) await deviceService.connect()
    question.ask(summaryCommand)
  }
  watch(startOfToday, () => void enter(), { immediate: true })
  return scope
}

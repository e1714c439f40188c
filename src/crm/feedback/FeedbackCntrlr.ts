/*
 * Builds the one scope of the feedback screens by laying the form builder, then the reply report,
 * then its own navigation over the given screen. Going back leads to the feedback main screen
 * first, and from there to wherever the user's rights allow.
 */
import { go } from '@/frame/navigation/navigation'
import { mayOpen } from '@/frame/navigation/screenRights'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { installFormBuilder } from './formBuilder'
import { installReplyReport } from './replyReport'

export type FeedbackScope = ReturnType<typeof FeedbackCntrlr>

/** What customers are asked, and what they answered. */
export function FeedbackCntrlr(screen: RootState) {
  const around = mayOpen('app.promo', rootState.userEntitlements, false)
    ? 'app.promo'
    : 'app.permitted_modules'
  rootState.goBack = () => go(rootState.currentState === 'app.feedback-main' ? around : 'app.feedback-main')
  // Reads `scope` when called, not now, since it is assigned just below.
  rootState.wouldLose = () => scope.isBegun
  const scope = install(installReplyReport(installFormBuilder(screen)), {
    openFeedbackForm: () => go('app.feedback-form'),
    openFeedbackReport: () => go('app.feedback-reports'),
  })
  return scope
}

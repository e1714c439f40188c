import { shallowRef } from 'vue'
import { documentFeeds } from '@/databases/documentFeed'
import { pouchPreChangesHelper } from '@/databases/pouchPreChangesHelper'
import type { LoyaltyRules } from '@/documents/loyalty'

/** None until they have been read. */
const rules = shallowRef<LoyaltyRules>()

let isFollowed = false

const dateOf = (date: LoyaltyRules['startDate']) => (date ? new Date(Number(date)) : undefined)

/** The shop's one record of what customers get points for. */
export const loyaltyDataSvc = {
  getLoyalty(): LoyaltyRules | undefined {
    if (!isFollowed) follow()
    return rules.value
  },
}

function follow(): void {
  isFollowed = true
  pouchPreChangesHelper.listenToMainDBChanges<LoyaltyRules>({
    docType: 'loyalty',
    handleChangesFoo: ({ doc }) =>
      (rules.value = { ...doc, startDate: dateOf(doc.startDate), endDate: dateOf(doc.endDate) }),
    forgetDocuments: () => (rules.value = undefined),
  })
  // A shop that never had any begins with none.
  void documentFeeds.maindb.caughtUp().then(() => (rules.value ??= { _id: 'loyalty' }))
}

import { createLiveCollection, documentOf, type LiveCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type {
  AutoReport,
  Campaign,
  DoNotDisturb,
  ScheduledCampaign,
  TemplateType,
  Visit,
  Wisher,
} from '@/documents/campaigns'
import type { FeedbackForm } from '@/documents/feedback'
import type { LoyaltyCard } from '@/documents/loyalty'

/** By the type of their ids. */
interface CrmDocuments {
  ct: TemplateType
  cmp: Campaign
  schedule: ScheduledCampaign
  wisher: Wisher
  visit: Visit
  autoReport: AutoReport
  dnd: DoNotDisturb
  customersLoyality: LoyaltyCard
  feedback: FeedbackForm
}

const followed: { [Type in keyof CrmDocuments]?: LiveCollection<CrmDocuments[Type]> } = {}

/**
 * All documents of a type, kept in step from the first time that somebody asks for them: campaigns name every customer,
 * and most tills never show one.
 */
export function crmDocuments<Type extends keyof CrmDocuments>(
  type: Type,
): LiveCollection<CrmDocuments[Type]> {
  const known = followed[type] as LiveCollection<CrmDocuments[Type]> | undefined
  if (known) return known
  const documents = createLiveCollection<CrmDocuments[Type]>()
  Object.assign(followed, { [type]: documents })
  pouchChangesEventHelper.initCollection({
    dbSufix: type === 'feedback' ? 'coredb' : 'maindb',
    allConfigs: { [type]: documents as LiveCollection },
  })
  return documents
}

export const crmDocument = <Type extends keyof CrmDocuments>(type: Type, id = '') =>
  documentOf(crmDocuments(type), id)

/*
 * Gives the CRM screens one place to ask for their live collections, each picked by a short
 * document key. Templates can also be looked up one by one, and the check for a default type uses
 * that lookup: it goes by the stored name, and a template that isn't found counts as no default.
 */
import { defaultTemplateTypes, type TemplateType } from '@/documents/campaigns'
import { customerDataSvc } from '@/people/customerDataSvc'
import { crmDocument, crmDocuments } from './crmDocuments'

const getCrmTemplateByDocId = (id: string) => crmDocument('ct', id)

/** The live lists of campaigns, what repeats, visits and templates. */
export const campaignSvc = {
  getAllCampaigns: () => crmDocuments('cmp').collection,
  getCrmTemplates: () => crmDocuments('ct').collection,
  getAllVisits: () => crmDocuments('visit').collection,
  getCrmScheduleArr: () => crmDocuments('schedule').collection,
  getCrmWisherArr: () => crmDocuments('wisher').collection,
  getAutoReporterArr: () => crmDocuments('autoReport').collection,
  getCrmDNDArr: () => crmDocuments('dnd').collection,
  getCustomerTags: customerDataSvc.getCustomerTags,
  getCrmTemplateByDocId,
  /** Whatever somebody is calling it just now. */
  isDefaultTemplate: ({ _id }: TemplateType): boolean =>
    defaultTemplateTypes.includes(getCrmTemplateByDocId(_id)?.name ?? ''),
}

import type {
  AutoReport,
  Campaign,
  ScheduledCampaign,
  TemplateType,
  Visit,
  Wisher,
} from '@/documents/campaigns'
import type { FeedbackContent, FeedbackForm, FeedbackReply } from '@/documents/feedback'
import type { StoredDocument } from '@/documents/storedDocument'
import { endpointWithReply, restClient } from './restClient'

/** Without an `_id` the server makes a new document of it. */
type Saved<T extends StoredDocument> = Partial<StoredDocument> & Omit<T, keyof StoredDocument>

/** A message that is sent "now" is the same at the second tap, a little later. */
const once = (sent: Partial<Campaign>) =>
  sent.event_sheduled === '1' ? sent : { ...sent, eventDateTime: undefined }

export interface ReplyFilter {
  dateStart?: Date
  dateEnd?: Date
  /** The `id` of a form; "" for all. */
  form: string | number
}

export interface ReplyRow {
  key: FeedbackReply
}

/** What a shop does to see its customers again. Callers get the whole reply, of a failure as well. */
export const campaignServerApis = restClient('reply', {
  createCampaignApi: endpointWithReply<Saved<Campaign>>('POST', 'crm/create', { once }),
  updateCampaignApi: endpointWithReply<Campaign>('PUT', 'crm/update', { once }),
  deleteCampaignApi: endpointWithReply<Campaign>('DELETE', 'crm/delete'),
  crmTemplateApi: endpointWithReply<Saved<TemplateType> & { _deleted?: boolean }>('POST', 'crm/crmTemplate'),
  visitApi: endpointWithReply<Saved<Visit>>('POST', 'crm/visit', { once: 'form' }),
  createScheduleApi: endpointWithReply<Saved<ScheduledCampaign>>('POST', 'crm/createSchedule', {
    once: 'form',
  }),
  updateScheduleApi: endpointWithReply<ScheduledCampaign>('POST', 'crm/updateSchedule'),
  wisherApi: endpointWithReply<Saved<Wisher>>('POST', 'crm/wisher', { once: 'form' }),
  autoReporterApi: endpointWithReply<Saved<AutoReport>>('POST', 'crm/autoReporter'),

  submitFeedback: endpointWithReply<{ generated_form: FeedbackContent }>('POST', 'feedback/addFeedback'),
  getFeedBackForm: endpointWithReply('GET', 'feedback/getFeedBackForm'),
  deleteFeedBackForm: endpointWithReply<FeedbackForm>('POST', 'feedback/deleteFeedBackForm'),
  getRepliesForForm: endpointWithReply<ReplyFilter, { data: ReplyRow[] }>(
    'POST',
    'feedback/getRepliesForForm',
  ),
})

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

/**
 * Who gets no answer may begin anew: the same words still reach the same people once. What is sent "now" is the same a
 * little later.
 */
const once = ({
  _id,
  customers,
  message,
  feedbackFormId,
  sendEmail,
  event_sheduled,
  eventDateTime,
}: Partial<Campaign>) => [
  _id,
  customers,
  message,
  feedbackFormId,
  sendEmail,
  event_sheduled === '1' && eventDateTime,
]

/** What is sent again and again brings the present time along, which says nothing. */
const repeated = ({ eventDateTime: _, ...message }: Partial<Campaign>, form: string) => [form, message]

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
  crmTemplateApi: endpointWithReply<Saved<TemplateType> & { _deleted?: boolean }>('POST', 'crm/crmTemplate', {
    once: 'form',
  }),
  visitApi: endpointWithReply<Saved<Visit>>('POST', 'crm/visit', { once: 'form' }),
  createScheduleApi: endpointWithReply<Saved<ScheduledCampaign>>('POST', 'crm/createSchedule', {
    once: repeated,
  }),
  updateScheduleApi: endpointWithReply<ScheduledCampaign>('POST', 'crm/updateSchedule'),
  wisherApi: endpointWithReply<Saved<Wisher>>('POST', 'crm/wisher', { once: repeated }),
  autoReporterApi: endpointWithReply<Saved<AutoReport>>('POST', 'crm/autoReporter', { once: 'form' }),

  submitFeedback: endpointWithReply<{ generated_form: FeedbackContent }>('POST', 'feedback/addFeedback', {
    once: 'form',
  }),
  getFeedBackForm: endpointWithReply('GET', 'feedback/getFeedBackForm'),
  deleteFeedBackForm: endpointWithReply<FeedbackForm>('POST', 'feedback/deleteFeedBackForm'),
  getRepliesForForm: endpointWithReply<ReplyFilter, { data: ReplyRow[] }>(
    'POST',
    'feedback/getRepliesForForm',
    { isRepeatable: true },
  ),
})

import type { ReplyRow } from '@/api/campaignServerApis'
import type { FeedbackForm, FeedbackReply } from '@/documents/feedback'
import type { Customer } from '@/documents/person'
import { getFormattedDateTimeForReportDisplay } from '@/frame/writing/shopDates'
import { customerDataSvc } from '@/people/customerDataSvc'
import { crmDocuments } from '../crmDocuments'

export interface ReportedReply extends FeedbackReply {
  /** Missing when nobody has the key any more. */
  customer?: Customer
  timeStamp: string
}

export interface FormReport extends FeedbackForm {
  replies: ReportedReply[]
}

const getAllFeedbackForm = () => crmDocuments('feedback').collection

/** Its id tells when it was given, and to which form. */
function reported(reply: FeedbackReply): [formId: string, reply: ReportedReply] {
  const end = reply._id.lastIndexOf('_')
  const time = parseInt(reply._id.slice(2, end))
  const customer = customerDataSvc.getCustomerById(String(reply.c))
  return [
    reply._id.slice(end + 1),
    { ...reply, customer, timeStamp: getFormattedDateTimeForReportDisplay(time) },
  ]
}

/** The forms that customers fill in, and what they answered. */
export const feedBackSvc = {
  getAllFeedbackForm,

  /** The replies under their forms, which stand in the order of their ids. Those to a form that is gone are left out. */
  formatRepliesForReport(rows: ReplyRow[]): FormReport[] {
    const forms = getAllFeedbackForm()
    // Whole numbers come first in any record, in their order.
    const reports: Record<string, FormReport> = {}
    for (const { key } of rows) {
      const [id, reply] = reported(key)
      const form = forms.find((one) => String(one.id) === id)
      if (!form) continue
      reports[id] ??= { ...form, replies: [] }
      reports[id].replies.push(reply)
    }
    return Object.values(reports)
  },
}

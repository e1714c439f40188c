/*
 * Keeps the feedback forms of a shop and finds the replies that customers gave. A form gets a
 * number, and the id of a reply ends in that number after the time of the answer, so replies are
 * filtered by their ids alone. Deleting marks a form and leaves its document and its replies in
 * place.
 */
import type { FeedbackContent, FeedbackForm, FeedbackReply } from '@/documents/feedback'
import { Refusal } from '../failures'
import { timeFrom } from '../shopTime'
import type { Handlers } from './request'

interface Asked {
  dateStart?: string
  dateEnd?: string
  /** None: the replies to all forms. */
  form?: string | number | null
}

/** Whoever collects the answers of customers puts them beside the forms, under ids that tell time and form. */
const replyType = 'fb'

/**
 * "fb1700000000000_4" gives the time 1700000000000 and the form "4".
 */
function timeAndForm({ _id }: FeedbackReply): [time: number, form: string] {
  const end = _id.lastIndexOf('_')
  return [Number(_id.slice(replyType.length, end)), _id.slice(end + 1)]
}

export const feedback: Handlers = {
  'feedback/addFeedback'({ shop, params }) {
    // A request without a form falls back to an empty object and is refused for its missing title.
    const { title, form } = (params as { generated_form?: Partial<FeedbackContent> }).generated_form ?? {}
    if (!title?.trim()) throw new Refusal('Please enter a title')
    if (!Array.isArray(form) || !form.length) throw new Refusal('Please add a question')
    const id = shop.registers.nextNumber('feedback')
    shop.coredb.save({ _id: `feedback_${id}`, id, title, form } satisfies FeedbackForm)
    return { message: 'Saved' }
  },

  async 'feedback/getFeedBackForm'({ shop }) {
    const forms = await shop.coredb.all<FeedbackForm>('feedback_')
    return { data: forms.filter(({ deleted }) => deleted !== '1') }
  },

  async 'feedback/deleteFeedBackForm'({ shop, params }) {
    const { _id = '' } = params as Partial<FeedbackForm>
    // The replies lie in the same database, so the prefix makes sure that a form is meant.
    const form = _id.startsWith('feedback_') ? await shop.coredb.get<FeedbackForm>(_id) : undefined
    if (!form || form.deleted === '1') throw new Refusal('This form is no longer there')
    shop.coredb.save({ ...form, deleted: '1' })
    return { message: 'Deleted' }
  },

  async 'feedback/getRepliesForForm'({ shop, params }) {
    const { dateStart, dateEnd, form } = params as Asked
    const [from, until] = [timeFrom(dateStart, 0), timeFrom(dateEnd)]
    const isAsked = (reply: FeedbackReply) => {
      const [time, answered] = timeAndForm(reply)
      // Both ends of the period count. The form may be asked for as 4 or "4", hence the comparison
      // as texts.
      return time >= from && time <= until && (!form || String(form) === answered)
    }
    // The prefix "fb" does not match the forms, whose ids begin with "feedback_".
    const replies = await shop.coredb.all<FeedbackReply>(replyType)
    return { data: replies.filter(isAsked).map((key) => ({ key })) }
  },
}

/*
 * Fetches the replies to feedback forms for a period and shows them grouped by form.
 * `getRepliesForForm` sends the dates and the form, `ask` stores the returned rows, and `reports`
 * regroups them through `feedBackSvc`. The `question` and `customer` filters never reach the
 * server; they narrow what is listed from the rows already here.
 */
import dayjs from 'dayjs'
import { computed, shallowRef } from 'vue'
import { campaignServerApis, type ReplyFilter, type ReplyRow } from '@/api/campaignServerApis'
import type { FeedbackQuestion, FeedbackReply } from '@/documents/feedback'
import { searchFilter } from '@/frame/finding/searchFilter'
import { shopClock } from '@/frame/writing/shopClock'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { atSameTime } from '../personalDays'
import { saveRecord } from '../saveRecord'
import { feedBackSvc, type FormReport, type ReportedReply } from './feedBackSvc'

/**
 * A plain answer is given as it stands. For a choice, the chosen options are joined: { Good: true,
 * Slow: false, Cheap: true } becomes "Good, Cheap". The fallback to {} is for null, whose `typeof`
 * is also "object".
 */
const answerText = (answer: NonNullable<FeedbackReply['answer']>[number]): string => {
  if (typeof answer !== 'object') return answer ?? ''
  return Object.keys(answer ?? {})
    .filter((option) => answer[option])
    .join(', ')
}

/** What customers answered between two days. */
export function installReplyReport<S extends RootState>(screen: S) {
  const opened = new Date(shopClock.now())
  // Undefined until the first reply arrives, which tells "not asked yet" from "asked and nothing
  // found". Rows are replaced as a whole, so a shallow ref is enough to update the reports.
  const rows = shallowRef<ReplyRow[]>()
  const reports = computed(() => feedBackSvc.formatRepliesForReport(rows.value ?? []))
  // Rows change only after the call has succeeded, so a call that throws leaves the former report
  // standing. The reply is returned for `saveRecord`.
  const ask = async (filter: ReplyFilter) => {
    const reply = await campaignServerApis.getRepliesForForm(filter)
    rows.value = reply.data.data
    return reply
  }
  const scope = install(screen, {
    filterParam: {
      dateStart: dayjs(opened).subtract(1, 'month').toDate() as Date | undefined,
      dateEnd: opened as Date | undefined,
      /** The `id` of a form; "" for all. */
      form: '' as string | number,
      question: '',
      customer: '',
    },
    /** The forms that had replies. */
    get reportFormData(): FormReport[] {
      return reports.value
    },
    get isWithoutReplies(): boolean {
      // Also true when rows came but none belongs to a form that still exists.
      return !!rows.value && !reports.value.length
    },
    openForm: '',
    openReply: '',

    changeDate(field: 'dateStart' | 'dateEnd', day?: Date): void {
      // No day clears that end of the period; otherwise the former value is handed on for its
      // time.
      scope.filterParam[field] = day && atSameTime(day, scope.filterParam[field])
    },

    async getRepliesForForm(): Promise<void> {
      const { dateStart, dateEnd, form } = scope.filterParam
      await saveRecord(ask, { dateStart, dateEnd, form })
    },

    feedbackToggleFunction(title: string): void {
      // One form is open at a time: opening another closes the first, and the same title again
      // closes it.
      scope.openForm = scope.openForm === title ? '' : title
    },
    feedbackToggleSubFunction(reply: string): void {
      scope.openReply = scope.openReply === reply ? '' : reply
    },

    questionsOf: ({ form }: FormReport): readonly FeedbackQuestion[] =>
      searchFilter(form, scope.filterParam.question),
    repliesOf: ({ replies }: FormReport): readonly ReportedReply[] =>
      searchFilter(replies, scope.filterParam.customer),
    /** A question keeps its answers when others before it are not listed. */
    getKeys: ({ form }: FormReport, question: FeedbackQuestion, { answer }: ReportedReply): string =>
      answerText(answer?.[form.indexOf(question)]) || 'NA',
  })
  return scope
}

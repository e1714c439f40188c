/*
 * Creates, changes and deletes the automatic reports of the shop through a single request. An
 * `_id` in the request leads to the stored record, and without one a new record is numbered.
 */
import type { AutoReport } from '@/documents/campaigns'
import type { Repeating } from '../crm/sendWhatIsDue'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'
import { deleted, fieldsOf, find, isDeletion, newId, saved, switched, type Sent } from './crmRecords'
import type { Handlers } from './request'

export const autoReports: Handlers = {
  async 'crm/autoReporter'({ shop, params }) {
    const sent = params as Sent<AutoReport>
    const before = sent._id ? await find<AutoReport & Repeating>(shop, 'autoReport', sent) : undefined
    if (before && isDeletion(sent)) {
      // The stored record is written back, not the one sent, and it stays in the database marked
      // as deleted, which `find` then treats as gone.
      shop.maindb.save({ ...before, status: 'completed', deleted: '1' })
      return deleted
    }
    const { dayOfWeekArr, emailArr, ...fields } = fieldsOf<AutoReport>(sent)
    if (!Array.isArray(dayOfWeekArr) || !Array.isArray(emailArr))
      throw new Refusal('Please choose the days and the addresses')
    // `switched` comes last so that its status replaces the sent one. A report that stays pending
    // keeps its `sentUntil`; a new or reactivated one starts from now.
    shop.maindb.save({
      ...fields,
      dayOfWeekArr,
      emailArr,
      _id: before?._id ?? newId(shop, 'autoReport'),
      ...switched(before, fields.status),
    } as Doc)
    return saved
  },
}

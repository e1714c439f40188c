import type { AutoReport } from '@/documents/campaigns'
import { fieldsOf, find, isDeletion, newId, saved, type Sent } from './crmRecords'
import type { Handlers } from './request'

export const autoReports: Handlers = {
  async 'crm/autoReporter'({ shop, params }) {
    const sent = params as Sent<AutoReport>
    const before = sent._id ? await find<AutoReport>(shop, 'autoReport', sent) : undefined
    const mark = before && isDeletion(sent) ? { deleted: '1' } : {}
    const report = { ...fieldsOf(sent), _id: before?._id ?? newId(shop, 'autoReport'), ...mark }
    shop.maindb.save(report)
    return saved
  },
}

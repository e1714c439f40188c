/*
 * Builds the design documents for the three databases, whose views and filters are JavaScript
 * source held in strings. Feed views come from the shared `feedViews` table and select documents
 * by id prefix; the time views index sales and purchases by time and by the people involved. As
 * text, the functions can't reach variables of this module, so lists and field names are written
 * into them.
 */
import { feedViews, leftOutOfFeeds } from '@/sharedRules/feedViews'
import type { Doc } from '../storage/store'

interface DesignDocument extends Doc {
  language: 'javascript'
  views?: Record<string, { map: string }>
  filters?: Record<string, string>
}

const design = (name: string, parts: Pick<DesignDocument, 'views' | 'filters'>): DesignDocument => ({
  _id: `_design/${name}`,
  language: 'javascript',
  ...parts,
})

/** Decides by the id alone: a deletion carries nothing else, and the feed must notice it too. */
function feedMap(types: readonly string[]): string {
  // The added underscore keeps `sale` from also matching `saleReturn_1`. A type that ends in a
  // colon is already a complete prefix.
  const start = types.map((type) => (type.endsWith(':') ? type : type + '_')).join('|')
  // Only exclusions that the view's own types would match are written into its function.
  const leftOut = leftOutOfFeeds.filter((id) => types.some((type) => id.startsWith(type + '_')))
  const others = leftOut.map((id) => ` && doc._id !== '${id}'`).join('')
  return `function (doc) { if (/^(${start})/.test(doc._id)${others}) emit(doc._id, null); }`
}

function feedDocuments(views: Record<string, readonly string[]>): DesignDocument[] {
  // Views whose paths share the part before the slash are gathered in one document; without the
  // spread each would replace the one before.
  const documents: Record<string, Record<string, { map: string }>> = {}
  for (const [path, types] of Object.entries(views)) {
    const [name = '', view = ''] = path.split('/')
    documents[name] = { ...documents[name], [view]: { map: feedMap(types) } }
  }
  return Object.entries(documents).map(([name, views]) => design(name, { views }))
}

/** Transactions by their time, alone or behind the ids of the people in their header. */
function timeViews(kind: string, types: [string, string], people: Record<string, string[]>) {
  // For `sale` the names begin with `all`, `all_sale` and `all_sale_return`: both types, then each
  // alone.
  const kinds = { '': types, [`_${kind}`]: [types[0]], [`_${kind}_return`]: [types[1]] }
  const views: Record<string, { map: string }> = {}
  for (const [kindName, selected] of Object.entries(kinds)) {
    for (const [peopleName, ids] of Object.entries(people)) {
      // With people the key is text such as `3-ravi-` followed by the time, in the order of `ids`;
      // without them it is the bare time. A document that lacks one of the ids is left out of that
      // view.
      views[`all${kindName}${peopleName}_time`] = {
        map: `function (doc) {
  if (${JSON.stringify(selected)}.indexOf(doc._id.split('_')[0]) < 0) { return; }
  var head = doc.sales_info || doc.receivings_info || doc.info;
  if (!head${ids.map((id) => ` || !head.${id}`).join('')}) { return; }
  var time = head.sale_time || head.receiving_time || head.time;
  emit(${ids.map((id) => `head.${id} + '-' + `).join('')}time, null);
}`,
      }
    }
  }
  return views
}

/**
 * The `users` entry reads its views from the key `_users`.
 */
export const designDocuments: Record<'maindb' | 'coredb' | 'users', DesignDocument[]> = {
  maindb: [
    ...feedDocuments(feedViews.maindb),
    design('ui_data', {
      filters: {
        ui_data: `function (doc) { return /^(so|sq)_/.test(doc._id) || doc._id === 'loyalty'; }`,
      },
    }),
    design('all_sales_info', {
      views: timeViews('sale', ['sale', 'saleReturn'], {
        '': [],
        _employee: ['employee_id'],
        _customer: ['customer_id'],
        _employee_customer: ['customer_id', 'employee_id'],
      }),
    }),
    design('all_receivings_info', {
      views: timeViews('recv', ['receiving', 'receivingReturn'], { '': [], _supplier: ['supplier_id'] }),
    }),
  ],
  coredb: feedDocuments(feedViews.coredb),
  users: feedDocuments(feedViews._users),
}

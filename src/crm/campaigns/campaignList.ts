/*
 * Finds, pages, filters and deletes campaigns on top of the composing screen. Rows run from the
 * live list, or from the result of the last filter, through sorting and the text search to the
 * page that is shown. The text search follows the form at once, while status, type and dates wait
 * for `applyCmpFilter`.
 */
import { computed, ref } from 'vue'
import { campaignServerApis } from '@/api/campaignServerApis'
import type { CollectionItem } from '@/databases/liveCollection'
import type { Campaign, SendingStatus } from '@/documents/campaigns'
import { recordSearch } from '@/frame/finding/recordSearch'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { install } from '@/state/scope'
import { campaignSvc } from '../campaignSvc'
import { endOfDay, isWithin, midnight } from '../personalDays'
import { saveRecord, tell } from '../saveRecord'
import type { Composing } from './composing'

interface CampaignFilter {
  /** Found in any field. */
  tag: string
  status?: SendingStatus
  /** The name of a template type. */
  type?: string
  from?: Date
  to?: Date
}

/**
 * Reads the leading digits as milliseconds. A missing time turns into the text "undefined" and
 * gives NaN, which callers have to test for.
 */
export const timeOf = ({ eventDateTime }: Pick<Campaign, 'eventDateTime'>): number =>
  parseInt(String(eventDateTime))

/** Nobody looks for a campaign by the ids of its thousands of customers. */
const search = recordSearch<Campaign>(({ customers: _, ...campaign }) => searchTextOf(campaign))
const pageSize = 20

/** What was sent, or is going to be. */
export function installCampaignList<S extends Composing>(screen: S) {
  // Undefined means that no filter is applied; an empty array is a filter that found nothing, and
  // `??` below keeps the two apart.
  const filtered = ref<CollectionItem<Campaign>[]>()
  // Newest first. NaN counts as 0, which puts campaigns without a time at the end; `toSorted`
  // leaves the live list in its own order.
  const inOrder = computed(() =>
    scope.campaigns.toSorted((one, other) => (timeOf(other) || 0) - (timeOf(one) || 0)),
  )
  const found = computed(() => search.find(inOrder.value, scope.cmpFilter.tag))

  const scope = install(screen, {
    cmpFilter: { tag: '' } as CampaignFilter,
    maxCmpLoadLength: pageSize,

    /** All, or what "Submit" found. */
    get campaigns(): readonly CollectionItem<Campaign>[] {
      return filtered.value ?? campaignSvc.getAllCampaigns()
    },
    get shownCampaigns(): readonly CollectionItem<Campaign>[] {
      return found.value.slice(0, scope.maxCmpLoadLength) as CollectionItem<Campaign>[]
    },

    applyCmpFilter(): void {
      const { cmpFilter } = scope
      const { status, type, from, to } = cmpFilter
      // With only one of the two dates chosen, time does not narrow the list.
      const isBetween = from && to
      // Widened to whole days before anything is compared, so that a campaign on the evening of
      // the last day is still found.
      if (isBetween) Object.assign(cmpFilter, { from: midnight(from), to: endOfDay(to) })
      // Campaigns without a time pass whatever the dates are.
      const isInTime = (time: number) =>
        !isBetween || Number.isNaN(time) || isWithin(time, cmpFilter.from!, cmpFilter.to!)
      filtered.value = campaignSvc
        .getAllCampaigns()
        .filter(
          (campaign) =>
            (!status || campaign.status === status) &&
            (!type || campaign.templateType?.name === type) &&
            isInTime(timeOf(campaign)),
        )
    },
    clearCmpFilter(): void {
      filtered.value = undefined
      scope.cmpFilter = { tag: '' }
    },
    loadMore(): void {
      // 20 rows become 40, then 60; clearing the filter does not set this back.
      scope.maxCmpLoadLength += pageSize
    },

    async deleteCampaign(campaign: Campaign): Promise<void> {
      if (await saveRecord(campaignServerApis.deleteCampaignApi, campaign))
        void tell({ title: 'Success', text: 'Campaign deleted!' })
    },
  })
  return scope
}

/*
 * Puts the live list of repeating campaigns on a screen, joined to the server call through which
 * the switch of a record's status is saved.
 */
import { campaignServerApis } from '@/api/campaignServerApis'
import type { ScheduledCampaign } from '@/documents/campaigns'
import type { RootState } from '@/state/rootState'
import { campaignSvc } from './campaignSvc'
import { installSwitches } from './statusSwitch'

export type AllScheduleScope = ReturnType<typeof allScheduleCntrlr>

export const allScheduleCntrlr = (screen: RootState) =>
  installSwitches<RootState, ScheduledCampaign>(
    screen,
    campaignSvc.getCrmScheduleArr,
    campaignServerApis.updateScheduleApi,
  )

/*
 * The same pairing for wishers: their live list supplies the rows, and the wisher call takes the
 * record whose status was switched.
 */
import { campaignServerApis } from '@/api/campaignServerApis'
import type { Wisher } from '@/documents/campaigns'
import type { RootState } from '@/state/rootState'
import { campaignSvc } from './campaignSvc'
import { installSwitches } from './statusSwitch'

export type AllWisherScope = ReturnType<typeof allWisherCntrlr>

export const allWisherCntrlr = (screen: RootState) =>
  installSwitches<RootState, Wisher>(screen, campaignSvc.getCrmWisherArr, campaignServerApis.wisherApi)

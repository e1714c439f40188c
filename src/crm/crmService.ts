/**
 * Keeps, in one module-wide set of flags, which kind of campaign is being worked on. An entry of
 * `campaignKeys` calls a setter, each setter goes through `setMode`, and `mode` or the getters
 * read the result back. Because the flags outlive any screen, a mode stays on until another setter
 * or `init` runs. The campaign screen can also leave its own `init` here, so that others can start
 * it without holding the screen.
 */
const modes = {
  birthdayCmp: false,
  anniversaryCmp: false,
  bbcCmp: false,
  isCampaigns: false,
  scheduleCmp: false,
  feedbackCmp: false,
  wisherCmp: false,
}

export type CampaignMode = keyof typeof modes

let campaignScreen: { init: () => void } | undefined

/** For callers to come: what a campaign is being made for. */
const madeFor = {
  getBirthdayCmp: () => modes.birthdayCmp,
  getAnniversaryCmp: () => modes.anniversaryCmp,
  getBbcCmp: () => modes.bbcCmp,
  getIsCampaigns: () => modes.isCampaigns,
  getScheduleCmp: () => modes.scheduleCmp,
  getFeedbackCmp: () => modes.feedbackCmp,
  getWisherCmp: () => modes.wisherCmp,
}

/** Which campaign the campaign screen works on; at most one mode is on, none means a plain campaign. */
export const crmService = {
  get mode(): CampaignMode | undefined {
    return (Object.keys(modes) as CampaignMode[]).find((mode) => modes[mode])
  },

  init() {
    for (const mode of Object.keys(modes) as CampaignMode[]) modes[mode] = false
  },
  setBirthdayCmp: (flag: boolean) => setMode('birthdayCmp', flag),
  setAnniversaryCmp: (flag: boolean) => setMode('anniversaryCmp', flag),
  setBbcCmp: (flag: boolean) => setMode('bbcCmp', flag),
  setIsCampaigns: (flag: boolean) => setMode('isCampaigns', flag),
  setScheduleCmp: (flag: boolean) => setMode('scheduleCmp', flag),
  setFeedbackCmp: (flag: boolean) => setMode('feedbackCmp', flag),
  setWisherCmp: (flag: boolean) => setMode('wisherCmp', flag),
  ...madeFor,

  // Keeps a single screen: a later call replaces the earlier one, and before the first call
  // `triggerInitFunctions` does nothing.
  setInitFunctions(screen: { init: () => void }) {
    campaignScreen = screen
  },
  triggerInitFunctions: () => campaignScreen?.init(),
}

/** What menus call the modes. */
export const campaignKeys: Record<string, () => void> = {
  birthday: () => crmService.setBirthdayCmp(true),
  anniversary: () => crmService.setAnniversaryCmp(true),
  bbc: () => crmService.setBbcCmp(true),
  campaigns: () => crmService.setIsCampaigns(true),
  schedule: () => crmService.setScheduleCmp(true),
  wisher: () => crmService.setWisherCmp(true),
  feedbackCmp: () => crmService.setFeedbackCmp(true),
}

/**
 * Clearing first is what keeps two modes from being on together: with `birthdayCmp` on,
 * `setBbcCmp(true)` leaves just `bbcCmp`. Passing false therefore ends with no mode at all.
 */
function setMode(mode: CampaignMode, flag: boolean): void {
  crmService.init()
  modes[mode] = flag
}

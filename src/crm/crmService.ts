const modes = {
  birthdayCmp: false,
  anniversaryCmp: false,
  bbcCmp: false,
  isCampaigns: false,
  scheduleCmp: false,
  feedbackCmp: false,
  wisherCmp: false,
}

type Mode = keyof typeof modes

let campaignScreen: { init: () => void } | undefined

/** Which campaign the campaign screen works on; at most one mode is on, none means a plain campaign. */
export const crmService = {
  modes: modes as Readonly<typeof modes>,

  init() {
    for (const mode of Object.keys(modes) as Mode[]) modes[mode] = false
  },
  setBirthdayCmp: (flag: boolean) => setMode('birthdayCmp', flag),
  setAnniversaryCmp: (flag: boolean) => setMode('anniversaryCmp', flag),
  setBbcCmp: (flag: boolean) => setMode('bbcCmp', flag),
  setIsCampaigns: (flag: boolean) => setMode('isCampaigns', flag),
  setScheduleCmp: (flag: boolean) => setMode('scheduleCmp', flag),
  setWisherCmp: (flag: boolean) => setMode('wisherCmp', flag),

  setInitFunctions(screen: { init: () => void }) {
    campaignScreen = screen
  },
  triggerInitFunctions: () => campaignScreen?.init(),
}

function setMode(mode: Mode, flag: boolean): void {
  crmService.init()
  modes[mode] = flag
}

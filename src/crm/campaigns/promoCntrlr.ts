/*
 * Drives both the CRM's home and the campaign screen; the current state decides which of the two
 * is set up. On the campaign screen `crmService.mode` chooses the start: a day with its customers
 * and message, the timetable, the list, or a plain new campaign. From there control moves through
 * the steps for timetable, customers and message. The audience, timetable, composing and list
 * parts are all installed on one scope, so their members share the same filter, schedule and
 * draft.
 */
import { computed, watch } from 'vue'
import { campaignServerApis } from '@/api/campaignServerApis'
import type { Campaign } from '@/documents/campaigns'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go, type StateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { showPrompt } from '@/frame/dialogs/popups'
import { shopClock } from '@/frame/writing/shopClock'
import { startOfToday } from '@/frame/writing/today'
import { customerDataSvc } from '@/people/customerDataSvc'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { campaignKeys, crmService, type CampaignMode } from '../crmService'
import { dayLists, endOfDay, isLastSeenBefore, midnight, type DayList } from '../personalDays'
import { crmDocument } from '../crmDocuments'
import { isAsOpened, tell } from '../saveRecord'
import { installAudience } from './audience'
import { installCampaignList, timeOf } from './campaignList'
import { installComposing } from './composing'
import { installTimetable } from './timetable'

export type PromoScope = ReturnType<typeof promoCntrlr>

const titles: Record<CampaignMode, string> = {
  birthdayCmp: 'Birthdays',
  anniversaryCmp: 'Anniversarys',
  bbcCmp: 'Bring back customers',
  isCampaigns: 'All Campaigns',
  scheduleCmp: 'Schedule Campaign',
  feedbackCmp: 'Feedback Campaign',
  wisherCmp: 'Auto Wisher',
}

/** Modes that begin with whom a day brings, and with the message for it. */
const daysOfModes: Partial<Record<CampaignMode, DayList>> = {
  birthdayCmp: 'birthday',
  anniversaryCmp: 'anniversary',
  bbcCmp: 'bbc',
}

type DateRange = 'today' | 'week' | 'month' | 'custom'

/**
 * Tells the screen that opens where it was opened from.
 */
const fromHere: StateParams = { from: 'app.promo' }
const otherKeys: Record<string, [StateName, StateParams]> = {
  'app.customers': ['app.customers', fromHere],
  'app.storeConfig': ['app.storeConfig', fromHere],
  promoEmployees: ['app.employees', fromHere],
}

const steps = { timetable: 0, customers: 1, message: 2 }

/** The CRM's home with its counts, and the one screen on which campaigns of all kinds are made and listed. */
export function promoCntrlr(screen: RootState) {
  const today = computed(() => new Date(startOfToday()))
  const lists = computed(() => dayLists(today.value))
  // The order of these two lines matters: composing calls members of the audience and the
  // timetable, and the list builds on composing.
  const audience = installAudience(installCommonToolkit(screen))
  const parts = installCampaignList(installComposing(installTimetable(audience)))

  // One pass over the register for each of the three rules; a customer can count in more than one.
  const dayCounts = computed(() => {
    const customers = customerDataSvc.getAllCustomers()
    const count = (list: DayList) => customers.filter(lists.value[list]).length
    return { birthday: count('birthday'), anniversary: count('anniversary'), bbc: count('bbc') }
  })

  const scope = install(parts, {
    steps,
    step: steps.customers,
    /** Something is being written; otherwise the campaigns are listed. */
    create: true,
    /** A stored campaign is being edited. */
    update: false,
    mode: undefined as CampaignMode | undefined,
    dateRange: 'today' as DateRange,
    showCustomers: false,
    info: false,

    get dayCounts() {
      return dayCounts.value
    },
    get title(): string {
      return scope.mode ? titles[scope.mode] : 'Create campaign'
    },
    // Undefined for modes that don't start from a day, and while no mode is set.
    get day(): DayList | undefined {
      return scope.mode && daysOfModes[scope.mode]
    },
    get isRepeated(): boolean {
      return scope.mode === 'scheduleCmp' || scope.mode === 'wisherCmp'
    },

    async changeStatePromo(key: string): Promise<void> {
      rootState.openedModule = key
      // The mode has to be set before navigating, because `init` reads it as soon as the campaign
      // screen is built.
      const setMode = campaignKeys[key]
      if (setMode) {
        setMode()
        return go('app.campaign')
      }
      if (otherKeys[key]) return go(...otherKeys[key])
      crmService.init()
      await go(key as StateName)
    },

    /** Begins anew in the mode that was chosen. */
    init(): void {
      scope.mode = crmService.mode
      // The timetable is emptied here and not in `showSchedule`, so going back to that step later
      // keeps what was entered.
      scope.clearSchedule()
      scope.clearCmpFilter()
      // Sets the step to customers and drops the draft; the branches below then move on from
      // there, so it must run first.
      startNew()
      scope.create = true
      const { day } = scope
      if (day) startDay(day)
      else if (scope.mode === 'isCampaigns') scope.showListCampaigns()
      else if (scope.isRepeated) scope.showSchedule()
      // The form keeps these as texts, not booleans. 'true' stands for the day itself, and
      // `completeTimetable` then sets `daysBefore` to 0.
      if (scope.mode === 'wisherCmp') Object.assign(scope.schedule, { onType: 'true', repeat: 'false' })
    },
    showListCampaigns(): void {
      startNew()
      scope.clearCmpFilter()
      scope.create = false
    },
    showSchedule(): void {
      startNew()
      Object.assign(scope, { create: true, step: steps.timetable })
    },

    clearFilter(): void {
      scope.resetFilter()
      // Without a rule this takes everybody and marks them all.
      scope.choose()
      scope.step = steps.customers
      // A stored campaign is still the one that changes: it would go out beside a new one.
      if (!scope.update) scope.campaign = {}
    },

    next(): void {
      const marked = scope.markedCustomers()
      if (!marked) return
      // Fixes the audience to these ids and clears the search. A customer who joins the register
      // while the message is written stays out.
      scope.chooseOnly(marked)
      scope.step = steps.message
    },
    nextStep(): void {
      const isWisher = scope.mode === 'wisherCmp'
      // A wisher goes from step 0 straight to 2, since it isn't tied to chosen customers; a
      // schedule goes from 0 to 1. An incomplete timetable stays at 0.
      if (scope.completeTimetable(isWisher)) scope.step = isWisher ? steps.message : steps.customers
    },

    async setFilterDates(range: DateRange): Promise<void> {
      const days = range === 'custom' ? await askForDays() : 0
      // Only a cancelled prompt gives undefined; 0 is a valid answer. Nothing has been changed up
      // to here, so the old range stays chosen.
      if (days === undefined) return
      scope.dateRange = range
      const { filter } = scope
      const now = new Date(shopClock.now())
      const isBbc = scope.day === 'bbc'
      // Birthdays and anniversaries look ahead, last visits look back. On 10 May "week" is 10 to
      // 17 May for a birthday, but starts on 3 May for "bbc". Functions, so that only the chosen
      // range is worked out.
      const ranges: Record<DateRange, () => [from: Date, to: Date]> = {
        today: () => [now, now],
        week: () => [isBbc ? midnight(now, { days: -7 }) : now, midnight(now, { days: 7 })],
        month: () => [isBbc ? midnight(now, { months: -1 }) : now, midnight(now, { months: 1 })],
        // Always looks back: 3 days on 10 May start at the end of 7 May.
        custom: () => [endOfDay(midnight(now, { days: -days })), now],
      }
      const [dateFrom, dateTo] = ranges[range]()
      Object.assign(filter, { dateFrom, dateTo })
      // `filter.type` stays unset here: the rule itself picks those who were last seen before the
      // first date, and the second date plays no part.
      if (isBbc) return scope.choose((customer) => isLastSeenBefore(customer, dateFrom))
      filter.type = scope.day === 'birthday' ? 'B' : 'A'
      // Drops the rule that `startDay` had set; from now on the type and dates in the form do the
      // choosing.
      scope.choose()
    },

    /** A filtered list may show it as it was. */
    campaignDetails(listed: Campaign): void {
      // The stored campaign goes first, the listed one is the fallback. Below it is copied, so
      // that typing does not change the record in the list.
      const campaign = crmDocument('cmp', listed._id) ?? listed
      const time = timeOf(campaign)
      // No readable time means that the campaign was not set for a certain moment.
      const isAtTime = !Number.isNaN(time)
      scope.campaign = {
        ...campaign,
        // Its first message was kept as one; nobody asks for that again.
        isTemplate: false,
        event_sheduled: isAtTime ? '1' : '',
        eventDateTime: isAtTime ? new Date(time) : undefined,
      }
      // The customers stored with the campaign become the audience, all of them marked.
      scope.chooseOnly(campaign.customers)
      Object.assign(scope, { step: steps.message, create: true, update: true })
    },
    async updateCampaign(): Promise<void> {
      const { campaign } = scope
      // Compares the opened campaign with the stored one before sending, so that a change from
      // another till isn't overwritten.
      if (!isAsOpened(campaign, crmDocument('cmp', campaign._id))) return
      // `cancel` serves as the closing step after a successful save, which leads back to the list
      // instead of to an empty draft.
      if (await scope.post(campaignServerApis.updateCampaignApi, scope.cancel))
        void tell({ title: 'Success', text: 'Campaign updated!' })
    },
    cancel(): void {
      Object.assign(scope, { campaign: {}, update: false, create: false })
    },
  })

  function startNew(): void {
    // Must come before `clearFilter`, which keeps the draft as long as `update` is set.
    scope.update = false
    scope.clearFilter()
  }

  function startDay(day: DayList): void {
    scope.dateRange = day === 'bbc' ? 'month' : 'today'
    if (day === 'bbc') scope.filter.dateFrom = midnight(today.value, { months: -1 })
    // Looks the rule up in the computed lists on each call, so it goes by the day that `today`
    // holds at that moment.
    scope.choose((customer) => lists.value[day](customer))
    // A fresh draft comes first, because the preset message is written into it.
    scope.campaign = { isTemplate: false }
    scope.presetMessage(day)
    scope.step = steps.message
  }

  if (rootState.currentState === 'app.campaign') {
    rootState.goBack = () => scope.changeStatePromo('app.promo')
    // Asked only when somebody wants to leave, so it sees the draft as it is then.
    rootState.wouldLose = () => scope.isBegun
    crmService.setInitFunctions(scope)
    scope.init()
    // The templates may arrive later than the screen; what somebody has typed meanwhile stays.
    watch(
      () => scope.templateTypes.length,
      () => scope.day && !scope.campaign.message && scope.presetMessage(scope.day),
    )
  } else {
    // In a CRM build this is the home that phones go back to.
    rootState.goBack = (byDevice) =>
      go(byDevice && APPCONFIG.appName === 'crm' ? 'app.promo' : 'app.permitted_modules')
  }
  return scope
}

/** None when nobody wants to say. */
async function askForDays(): Promise<number | undefined> {
  // Asks again until the text is one to five digits, with or without spaces around them: " 7 "
  // gives 7, while "-3", "1.5" and an empty text bring the prompt back.
  for (;;) {
    const text = await showPrompt({ title: 'Enter how many days from today', text: '' }, { okText: 'Save' })
    if (text === undefined) return undefined
    if (/^\s*\d{1,5}\s*$/.test(text)) return Number(text)
  }
}

import { campaignServerApis } from '@/api/campaignServerApis'
import type { HttpReply } from '@/api/http'
import type { Campaign, TemplateMessage } from '@/documents/campaigns'
import { goFromHere } from '@/frame/navigation/navigation'
import { shopClock } from '@/frame/writing/shopClock'
import { install } from '@/state/scope'
import { campaignSvc } from '../campaignSvc'
import { crmDocument } from '../crmDocuments'
import { feedBackSvc } from '../feedback/feedBackSvc'
import type { DayList } from '../personalDays'
import { isSaving, saveRecord, tell } from '../saveRecord'
import type { Audience } from './audience'
import type { installTimetable } from './timetable'

/** What is being written; a new one has no `_id`. */
export type Draft = Partial<Omit<Campaign, 'eventDateTime'>> & { eventDateTime?: Date }

export const longestMessage = 160

type Send = (record: never) => Promise<HttpReply>
type Composer = Audience & ReturnType<typeof installTimetable>

/** The message, when it goes out, and sending it to whoever is marked. */
export function installComposing<S extends Composer>(screen: S) {
  const scope = install(screen, {
    campaign: {} as Draft,

    /** Words of one's own, not sent yet: a ready message is quickly chosen again. */
    get isBegun(): boolean {
      const { _id, message, template } = scope.campaign
      const known = _id ? crmDocument('cmp', _id) : template
      return !isSaving() && !!message && message !== known?.message
    },

    get templateTypes() {
      return campaignSvc.getCrmTemplates()
    },
    get feedbackForms() {
      return feedBackSvc.getAllFeedbackForm()
    },

    chooseTemplateType(id?: string): void {
      const { campaign } = scope
      campaign.templateType = scope.templateTypes.find(({ _id }) => _id === id)
      delete campaign.template
    },
    chooseTemplate(message?: string): void {
      const { campaign } = scope
      campaign.template = campaign.templateType?.templates.find((template) => template.message === message)
      scope.templateSelected()
    },
    templateSelected(): void {
      scope.campaign.message = scope.campaign.template?.message ?? ''
    },
    /** A day has its own messages; a shop without them takes the first of its third type. */
    presetMessage(day: DayList): void {
      const types = scope.templateTypes
      const own = types.find(({ name }) => name === day)
      const template: TemplateMessage | undefined = (own ?? types[2])?.templates[0]
      Object.assign(scope.campaign, { templateType: own, template })
      scope.templateSelected()
    },

    /** Whoever gets the message finds the form behind "URL". */
    feedbackSelected(): void {
      const { message = '' } = scope.campaign
      if (!message.includes('URL')) scope.campaign.message = message ? `${message} URL` : 'URL'
    },
    eventScheduledChanged(): void {
      const { campaign } = scope
      // A stored campaign must not keep the mark.
      campaign.event_sheduled ??= ''
      if (campaign.event_sheduled) campaign.eventDateTime = new Date(shopClock.now())
    },

    /** What is sent; none when something is missing, which is told. */
    buildRecord(): (Omit<Campaign, '_id' | 'eventDateTime'> & { eventDateTime?: string }) | undefined {
      const { campaign, schedule } = scope
      // A wisher greets whoever is in the register on the day, even when it is empty now.
      const meant = schedule.type ? scope.customersList : scope.markedCustomers()
      if (!meant) return undefined
      const customers = meant.map(({ _id }) => ({ _id, status: 'pending' as const }))
      const isAtTime = campaign.event_sheduled === '1'
      if (isAtTime && !campaign.eventDateTime)
        return void tell({ title: 'Warning', text: 'Fill all the required fields' })
      const isRepeated = schedule.timeOfDayArr.length > 0
      const { eventDateTime = new Date(shopClock.now()), ...message } = campaign
      return {
        message: '',
        ...message,
        ...(isRepeated && schedule),
        eventDateTime: isRepeated
          ? undefined
          : (isAtTime ? eventDateTime : new Date(shopClock.now())).toISOString(),
        customers,
        status: 'pending',
      }
    },

    async post(send: Send, closeForm: () => void = startAnew): Promise<boolean> {
      scope.holdCustomers()
      const { campaign } = scope
      const record = scope.buildRecord()
      if (!record || !(await saveRecord(send, record as never))) return false
      // By now the next one may be written, on the same screen.
      if (scope.campaign === campaign) {
        closeForm()
        scope.uncheckAll()
      }
      return true
    },
    createCampaign: () => finish(campaignServerApis.createCampaignApi, 'New Campaign created!'),
    createSchedule: () => finish(campaignServerApis.createScheduleApi, 'New schedule created!'),
    createWisher: () => finish(campaignServerApis.wisherApi, 'New wisher created!'),
  })

  function startAnew(): void {
    scope.campaign = {}
  }

  async function finish(send: Send, success: string): Promise<void> {
    const go = goFromHere()
    if (!(await scope.post(send))) return
    await tell({ title: 'Success', text: success })
    // Whoever writes the next one already stays.
    if (!scope.campaign.message) await go('app.promo')
  }
  return scope
}

export type Composing = ReturnType<typeof installComposing<Composer>>

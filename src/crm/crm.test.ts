/*
 * Runs the CRM's controllers against a practice shop, from campaigns through schedules, visits and
 * templates to feedback and loyalty rules. Each test opens a controller as its screen would, works
 * on the returned scope, and looks at the scope, the live lists and the newest popup. Saved
 * changes reach the lists later, so the tests wait for them with `eventually`. Popups, effects and
 * mocks are cleared after each test, while what was saved isn't undone here; tests therefore count
 * from what they find.
 */
import { effectScope } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { campaignServerApis } from '@/api/campaignServerApis'
import { customersServerApis } from '@/api/customersServerApis'
import { defaultSettings } from '@/documents/defaultSettings'
import * as navigation from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { openPopups } from '@/frame/dialogs/popups'
import { onShopClock, shopClockText } from '@/frame/writing/shopDates'
import { customerDataSvc, startCustomerDataSvc } from '@/people/customerDataSvc'
import { rootState, type RootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { allScheduleCntrlr } from './allScheduleCntrlr'
import { campaignSvc } from './campaignSvc'
import { promoCntrlr, type PromoScope } from './campaigns/promoCntrlr'
import { crmService } from './crmService'
import { crmTemplatesCntrlr } from './crmTemplatesCntrlr'
import { feedBackSvc } from './feedback/feedBackSvc'
import { FeedbackCntrlr } from './feedback/FeedbackCntrlr'
import { loyaltyCntrlr } from './loyalty/loyaltyRulesCntrlr'
import { loyaltyDataSvc } from './loyalty/loyaltyRulesDataSvc'
import { dayLists } from './personalDays'
import { visitsCntrlr } from './visitsCntrlr'

// The results are dropped: what matters is that each of these lists has been asked for before the
// tests read them.
usePracticeShop(() => {
  startCustomerDataSvc()
  campaignSvc.getCrmTemplates()
  campaignSvc.getAllVisits()
  campaignSvc.getAllCampaigns()
  campaignSvc.getCrmScheduleArr()
  feedBackSvc.getAllFeedbackForm()
  loyaltyDataSvc.getLoyalty()
})

/**
 * Collects the computed values and watchers of the screens that a test opens.
 */
let screens = effectScope()
beforeEach(() => {
  // A birthday is a day of the shop, wherever the tests run.
  rootState.mergedConfigurationsData = defaultSettings()
  // A stopped scope can't run anything again, so each test gets a new one.
  screens = effectScope()
})
afterEach(() => {
  // Ends the watchers of this test's screens; otherwise they would go on reacting to changes that
  // later tests make.
  screens.stop()
  // Emptied in place, because the popups module and the tests share this one array.
  openPopups.splice(0)
  vi.restoreAllMocks()
  // Brings back the real `fetch`, which restoring mocks does not do for stubbed globals.
  vi.unstubAllGlobals()
})

function open<Scope>(controller: (scope: RootState) => Scope, state: StateName): Scope {
  // Set before the controller runs: `promoCntrlr` reads the state while it is being built to
  // decide what to set up.
  rootState.currentState = state
  return screens.run(() => controller(createScope(rootState)))!
}
const openCampaign = (mode: () => void = crmService.init): PromoScope => {
  // The mode comes first, since opening the screen already starts the campaign in it.
  mode()
  return open(promoCntrlr, 'app.campaign')
}
/**
 * Both are undefined when no popup is open.
 */
const lastPopup = () => [openPopups.at(-1)?.title, openPopups.at(-1)?.text]
/**
 * Rejects in the shape of a server's refusal; its message is expected again in the popup as
 * "Failed: Not today".
 */
const refuse = () => Promise.reject({ status: 400, data: { error: { message: 'Not today' } } })

describe('a campaign', () => {
  it('greets who has a birthday with the message for it, and reaches the list', async () => {
    // Any of the made-up customers may have one today.
    const born = () => customerDataSvc.getAllCustomers().filter(dayLists(new Date()).birthday)
    // Today's month and day in the shop. The year 2000 was a leap year, so 29 February works as
    // well, and 06:00 UTC is 11:30 in the shop, on the same date.
    const birth_date = `2000-${onShopClock(Date.now())!.format('MM-DD')}T06:00:00.000Z`
    for (const customer of born()) await customerDataSvc.updateCustomer({ ...customer, birth_date: '' })
    // Without this wait, customers with a birthday of their own could still be counted among the
    // three below.
    await eventually(() => expect(born()).toEqual([]))
    for (const customer of customerDataSvc.getAllCustomers().slice(10, 13))
      await customerDataSvc.updateCustomer({ ...customer, birth_date })
    await eventually(() => expect(born()).toHaveLength(3))

    const scope = openCampaign(() => crmService.setBirthdayCmp(true))
    // A birthday campaign skips choosing customers and opens at the message, step 2, with the text
    // already filled in.
    expect([scope.title, scope.step, scope.campaign.message]).toEqual([
      'Birthdays',
      2,
      'Happy birthday CUSTOMER',
    ])
    expect(scope.customersList).toHaveLength(3)
    // Everybody is marked at first, so checking the second customer takes that one out.
    scope.checkCustomer(scope.customersList[1]!)
    const [first, , third] = scope.customersList
    const count = campaignSvc.getAllCampaigns().length
    // Not awaited: the call goes on to wait for its success popup, which nobody answers here, so
    // the test looks for the popup instead.
    void scope.createCampaign()
    await eventually(() => expect(lastPopup()).toEqual(['Success', 'New Campaign created!']))
    await eventually(() => expect(campaignSvc.getAllCampaigns()).toHaveLength(count + 1))
    expect(
      campaignSvc
        .getAllCampaigns()
        .at(-1)!
        .customers.map(({ _id }) => _id),
    ).toEqual([first!._id, third!._id])
    // Marks belong to the screen; writing them on the customers would put them into the register's
    // records.
    expect(Object.keys(customerDataSvc.getAllCustomers()[0]!)).not.toContain('isChecked')
  })

  it('goes to those whom the screen shows, whether "Filter" was pressed or not', () => {
    const scope = openCampaign()
    const all = scope.customersList.length
    // Builds the record as sending would, without sending it.
    const chosen = () => (scope.buildRecord()?.customers as { _id: string }[]).map(({ _id }) => _id)
    // The search takes part of any field and ignores upper and lower case.
    scope.filter.cusName = 'ANU@example'
    // The narrowed list counts at once, before anything was pressed.
    expect([scope.customersList.length, chosen()]).toEqual([1, ['customer_3']])
    scope.next()
    expect([scope.step, chosen()]).toEqual([2, ['customer_3']])

    scope.clearFilter()
    // Cleared first, because `next` had fixed the audience to a single customer.
    scope.filter.gender = '1'
    const women = scope.customersList.length
    expect(women).toBeLessThan(all)
    scope.next()
    expect(chosen()).toHaveLength(women)

    // Picked one by one, each after another search.
    scope.clearFilter()
    // From here on only the exceptions are marked, which means those who are picked.
    scope.uncheckAll()
    // Rows 20 and 30 lie beyond the ten that are shown, so they can only be reached by searching.
    // Both are read before the search narrows the list.
    const picked = [scope.customersList[20]!, scope.customersList[30]!]
    for (const customer of picked) {
      scope.filter.cusName = customer.phone_number!
      scope.checkCustomer(customer)
    }
    // The last search shows only the second pick. When nobody is marked by default, the text of
    // the search is left out of account, so the first one is still found.
    scope.next()
    expect([scope.shownCustomers.length, chosen()]).toEqual([2, picked.map(({ _id }) => _id)])
  })

  it('keeps only who is marked', () => {
    const scope = openCampaign()
    Object.assign(scope.filter, { cusName: 'ANU@example', gender: '1' })
    // With nobody marked, `next` must refuse and stay at step 1.
    scope.uncheckAll()
    scope.next()
    expect([scope.step, ...lastPopup()]).toEqual([1, 'Error', 'Customers not selected'])
    // The reset form has both dates; without the first, a search by last visit can't be carried
    // out.
    Object.assign(scope.filter, { type: 'L', dateFrom: undefined })
    scope.filterCustomers()
    expect(lastPopup()).toEqual(['Error', 'Please choose the date range'])
  })

  it('keeps what is being written when a customer changes at another till', async () => {
    const scope = openCampaign()
    // This fixes the audience to the customers marked now.
    scope.next()
    scope.campaign.message = 'Half a sen'
    const all = scope.customersList.length
    const customer = { first_name: 'Newcomer', phone_number: '9700000009' }
    await customersServerApis.createCustomerApi({ customer })
    await eventually(() => expect(customerDataSvc.getAllCustomers()).toHaveLength(all + 1))
    // The register has grown by one, but the audience has not, and neither text nor step was
    // reset.
    expect([scope.campaign.message, scope.step, scope.customersList.length]).toEqual(['Half a sen', 2, all])
  })

  it('reaches everybody once when its answer got lost, though somebody joins and the screen is opened anew', async () => {
    const send = globalThis.fetch
    let isLost = true
    const ids: string[] = []
    // Passes the request on before it throws, so the server has done the work and only the answer
    // is lost. Other addresses are left as they are.
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      const reply = await send(url, init)
      if (!url.endsWith('crm/create')) return reply
      ids.push((JSON.parse(String(init.body)) as { request_id: string }).request_id)
      // The kind of error that `fetch` itself raises when the network fails.
      if (isLost) throw new TypeError('Failed to fetch')
      return reply
    })
    // As long as a login lasts, it is asked for until an answer comes.
    rootState.isLoggedIn = false
    const write = async () => {
      // Makes this count as a new visit to the screen, as if somebody had left and come back.
      navigation.entryNumber.value += 1
      const scope = openCampaign(() => crmService.setBirthdayCmp(true))
      scope.campaign.message = 'Once'
      await scope.createCampaign()
      expect(lastPopup()).toEqual(['Error', expect.stringContaining('may be done already')])
      return scope
    }
    await write()
    // The same campaign is written a second time on another screen, and its answer is lost again.
    const scope = await write()
    // Born today, so the birthday rule would take this customer in. The failed attempt has already
    // fixed the audience, so the next one goes to the same people.
    const customer = { first_name: 'Twin', phone_number: '9700000010', birth_date: new Date().toISOString() }
    const all = customerDataSvc.getAllCustomers().length
    await customersServerApis.createCustomerApi({ customer })
    await eventually(() => expect(customerDataSvc.getAllCustomers()).toHaveLength(all + 1))
    isLost = false
    void scope.createCampaign()
    await eventually(() => expect(lastPopup()).toEqual(['Success', 'New Campaign created!']))
    // The lost attempts and the one that succeeds all carry the same id.
    expect(new Set(ids).size).toBe(1)
  })

  it('is not overwritten by a till that had it open before', async () => {
    const scope = openCampaign(() => crmService.setIsCampaigns(true))
    // Finds the campaign anew each time, so it shows what is stored by then.
    const stored = () => scope.campaigns.find(({ status }) => status === 'pending')!
    // A copy stands for the row of a filtered list, which keeps its old content.
    const listed = { ...stored() }
    scope.campaignDetails(listed)
    // Changes the stored campaign behind the back of the form that is open.
    await campaignServerApis.updateCampaignApi({ ...stored(), message: 'From the other till' })
    await eventually(() => expect(stored().message).toBe('From the other till'))
    scope.campaign.message = 'From here'
    await scope.updateCampaign()
    // The save was refused, so the text from the other till is still stored.
    expect(lastPopup()[1]).toBe('This was changed meanwhile. Please look at it again')
    // A filtered list goes on showing it as it was.
    scope.campaignDetails(listed)
    expect(scope.campaign.message).toBe('From the other till')
  })

  it('is edited with its time and its customers, and listed as before after "Cancel"', () => {
    const scope = openCampaign(() => crmService.setIsCampaigns(true))
    const stored = scope.shownCampaigns.find(({ status }) => status === 'pending')!
    scope.campaignDetails(stored)
    expect(scope.campaign).toMatchObject({
      event_sheduled: '1',
      eventDateTime: new Date(stored.eventDateTime!),
    })
    // The audience comes from the campaign and not from the whole register.
    expect(scope.customersList).toHaveLength(stored.customers.length)
    scope.campaign.message = 'Other'
    // Clearing the filter while editing must keep the draft with its id; otherwise saving would
    // create a second campaign.
    scope.clearFilter()
    scope.next()
    expect([scope.campaign._id, scope.update, scope.campaign.message]).toEqual([stored._id, true, 'Other'])
    scope.cancel()
    expect([scope.create, stored.message]).toEqual([false, scope.shownCampaigns[0]!.message])
  })

  it('repeats on the chosen days and times, the last choice included', () => {
    const scope = openCampaign(() => crmService.setScheduleCmp(true))
    scope.addWeekDay('Monday')
    scope.addWeekDay('every')
    // Monday is 1 and keeps its place in front. "every" adds the other six, and the single popup
    // comes from the day that was there already.
    expect([openPopups.length, scope.schedule.dayOfWeekArr]).toEqual([1, [1, 0, 2, 3, 4, 5, 6]])
    // Typed but not added; `nextStep` has to take it in.
    scope.schedule.time = '09:30'
    scope.nextStep()
    expect(scope.step).toBe(1)
    const record = scope.buildRecord() as { timeOfDayArr?: Date[]; eventDateTime?: string }
    // 09:30 in the shop is 04:00 UTC. What repeats has times of day instead of one moment, so
    // `eventDateTime` stays undefined.
    expect([record.timeOfDayArr, record.eventDateTime]).toEqual([[new Date('1970-01-01T04:00Z')], undefined])
    // Whatever the zone of the device.
    expect(shopClockText(record.timeOfDayArr![0], 'HH:mm')).toBe('09:30')
  })

  it('asks a wisher for its occasion', () => {
    const scope = openCampaign(() => crmService.setWisherCmp(true))
    scope.schedule.time = '09:30'
    scope.nextStep()
    // The occasion is missing, so the wisher stays at step 0 although a time was given.
    expect([scope.step, ...lastPopup()]).toEqual([0, 'Warning', 'Fill all the required fields'])
    scope.schedule.type = 'anniversary'
    scope.nextStep()
    // It skips the customers, step 1, and being sent on the day itself makes it 0 days before.
    expect([scope.step, scope.schedule.daysBefore]).toEqual([2, 0])
    // Back to step 0 with the schedule kept, so only the changed fields matter for the next check.
    scope.showSchedule()
    // -3 lies below the allowed range, which begins at 0.
    Object.assign(scope.schedule, { onType: 'false', daysBefore: -3 })
    expect(scope.daysComplaint).toBeTruthy()
    scope.nextStep()
    expect([scope.step, lastPopup()]).toEqual([0, ['Warning', scope.daysComplaint]])
  })

  it('does not end before it begins', () => {
    const scope = openCampaign(() => crmService.setScheduleCmp(true))
    // The same day for both ends is allowed.
    Object.assign(scope.schedule, { time: '09:30', endDate: scope.schedule.startDate })
    expect(scope.endComplaint).toBeUndefined()
    // 86,400,000 milliseconds are one day, so this end lies two days before the start.
    scope.schedule.endDate = new Date(Date.now() - 2 * 86_400_000)
    scope.nextStep()
    expect([scope.step, lastPopup()]).toEqual([0, ['Warning', scope.endComplaint]])
  })
})

it('shows a schedule as it was when the server did not switch it', async () => {
  vi.spyOn(campaignServerApis, 'updateScheduleApi').mockImplementation(refuse)
  const scope = open(allScheduleCntrlr, 'app.allSchedule')
  // Not awaited yet, to see the row between the click and the server's refusal.
  const switching = scope.changeStatus(scope.records[0]!)
  // The new status shows at once, ahead of the answer.
  expect(scope.records[0]!.status).toBe('completed')
  await switching
  // After the refusal the old status is back, and the reason is told.
  expect([scope.records[0]!.status, ...lastPopup()]).toEqual(['pending', 'Error', 'Failed: Not today'])
})

it('moves a visit to another day of the shop, with the customers that the register does not have any more', async () => {
  const scope = open(visitsCntrlr, 'app.visit')
  const gone = { _id: 'customer_999', name: 'Gone' }
  // 20:00 UTC on 1 May is 01:30 on 2 May in the shop, so the two calendars differ here. The
  // customer's id is one that the register doesn't have.
  await campaignServerApis.visitApi({ date: '2026-05-01T20:00:00.000Z', customers: [gone] })
  // Looked up by that customer, because the date is what changes.
  const find = () =>
    campaignSvc.getAllVisits().find(({ customers }) => customers.some(({ _id }) => _id === gone._id))
  await eventually(() => expect(find()).toBeDefined())
  scope.edit(find()!)
  scope.toggleVisitor(customerDataSvc.getCustomerById('3')!)
  // Months count from 0, so this is 3 May.
  scope.changeDay(new Date(2026, 4, 3))
  await scope.confirmEdit()
  // The added customer joins, and the one missing from the register isn't dropped by the save.
  await eventually(() => expect(find()?.customers).toEqual([{ _id: 'customer_3', name: 'Anu' }, gone]))
  // Half past one at night in the shop.
  expect(find()!.date).toBe('2026-05-02T20:00:00.000Z')
})

it('leaves the stored templates alone until they are saved', async () => {
  const scope = open(crmTemplatesCntrlr, 'app.crmTemplates')
  const custom = () => scope.crmTemplates.find(({ name }) => name === 'custom')!
  const before = custom().templates[0]!.message
  scope.edit(custom())
  // What is edited lies apart from the list, under the id of its template type.
  const edited = scope.edited[custom()._id]!
  edited.templates[0]!.message = ''
  edited.newTemplate = 'New text'
  // Emptying the message in the form has not reached the stored template.
  expect(custom().templates[0]!.message).toBe(before)
  await scope.updateTemplate(edited)
  // The emptied message is gone and the new text is added, which leaves one.
  await eventually(() => expect(custom().templates).toEqual([{ message: 'New text' }]))
  // "custom" is a default type, so a new template under that name must be refused.
  scope.template = { templateType: 'custom', message: 'x' }
  await scope.create()
  expect(lastPopup()[1]).toBe('Cannot create default types please update the existing')
})

it('lists the replies of customers under the questions of their forms', () => {
  // Builds a stored reply. Its id carries the time in milliseconds and the form, as in
  // "fb1520584509000_1", and `c` is the customer.
  const reply = (time: string, form: string | number, answer?: object) => ({
    key: { _id: `fb${new Date(time).getTime()}_${form}`, c: 3, answer: answer as never },
  })
  // One complete reply, one for the form "x", and one without any answer.
  const rows = [
    reply('2018-03-09T14:05:09+05:30', 1, { 0: { 0: true, 1: false, 2: true } }),
    reply('2018-03-09', 'x', {}),
    reply('2018-03-10', 1),
  ]
  const scope = open(FeedbackCntrlr, 'app.feedback-reports')
  const [report, ...others] = feedBackSvc.formatRepliesForReport(rows)
  // All rows together give a single report; "x" makes none of its own.
  expect(others).toEqual([])
  const [answered, odd] = report!.replies
  expect([answered!.customer?.first_name, answered!.timeStamp]).toEqual(['Anu', '2018-03-09 14:05:09'])
  scope.filterParam.question = 'better'
  expect(scope.questionsOf(report!)).toHaveLength(2)
  // Options 0 and 2 were ticked in the first question, option 1 was not; the second question has
  // no answer and shows "NA".
  expect(report!.form.map((question) => scope.getKeys(report!, question, answered!))).toEqual(['0, 2', 'NA'])
  expect(report!.form.map((question) => scope.getKeys(report!, question, odd!))).toEqual(['NA', 'NA'])
})

it('loses the questions of a new form until they are sent', async () => {
  const scope = open(FeedbackCntrlr, 'app.feedback-form')
  // Nothing done, a title typed, the form made, the form sent: the question is asked after each of
  // these, on the same screen.
  const steps = [
    () => {},
    () => (scope.completeForm.title = 'Dinner'),
    () => scope.formCreate(),
    () => scope.submitFeedback(),
  ]
  const isLost: boolean[] = []
  for (const step of steps) {
    await step()
    isLost.push(rootState.wouldLose!('app.feedback-main'))
  }
  // An untouched form loses nothing, and a sent one no longer does.
  expect(isLost).toEqual([false, true, true, false])
})

it('takes no two bands of points for one amount', () => {
  const scope = open(loyaltyCntrlr, 'app.loyaltyRules')
  scope.changeState('point')
  // True when the rule was accepted, which means that no band so far shares an amount with it.
  const isTaken = (min: number, max: number) => {
    scope.rule = { min, max }
    return scope.addPointRule()
  }
  const bands: [number, number][] = [
    [10, 20],
    [20, 30],
    [5, 10],
    [15, 18],
    [5, 25],
    [21, 30],
    [1, 9],
  ]
  // Both ends belong to a band. After 10 to 20 is taken, 20 to 30 shares the 20 and 5 to 10 shares
  // the 10; 15 to 18 lies inside and 5 to 25 around it. 21 to 30 and 1 to 9 only come next to it
  // and are accepted.
  expect(bands.map((band) => isTaken(...band))).toEqual([true, false, false, false, false, true, true])
  // Accepted bands stay on the screen; the stored rules have not changed.
  expect(loyaltyDataSvc.getLoyalty()!.pointRuleArray).toBeUndefined()
})

// @vitest-environment node
import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { ClassicLevel } from 'classic-level'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Campaign, ScheduledCampaign, TemplateType, Visit, Wisher } from '@/documents/campaigns'
import type { FeedbackForm } from '@/documents/feedback'
import type { LoyaltyCard } from '@/documents/loyalty'
import type { Customer } from '@/documents/person'
import { defaultSettings } from '@/documents/defaultSettings'
import { nextSendingTime } from './crm/dueTimes'
import { sendWhatIsDue } from './crm/sendWhatIsDue'
import { openData } from './storage/openData'
import type { Storage } from './storage/storage'
import { feedback } from './rest/feedback'
import { storedDocument } from './testing'
import { useTestShop } from './useTestShop'

/** At night nothing is sent; and the shop has to be older than the days that are named below. */
const atNoon = Date.parse('2026-12-01T12:00:00+05:30')
// Only Date is faked, so real timers still run and awaited work can finish. The clock stands still
// at noon until a test sets it.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: atNoon }))
afterAll(() => void vi.useRealTimers())
const { shop, admin } = useTestShop()
// The folder must be there before a test looks into it, since sentBy would throw without it. A
// plain mkdirSync also throws when the folder exists already, so each test needs a fresh shop
// folder.
beforeEach(() => void mkdirSync(join(shop.folder, 'outbox')))

const post = (key: string, record: object) => admin.call('POST', key, record)
/**
 * Used with toMatchObject: the status and the message have to be equal, other fields of the answer
 * do not count.
 */
const refused = (message: string) => ({ status: 400, body: { error: { message } } })
const stored = <T>(id: string) => storedDocument<T>(shop, 'maindb', id)
const to = (...ids: string[]) => ids.map((_id) => ({ _id, status: 'pending' }))
/**
 * Compares only the end of the file name, from a space on. "sms cmp_5" thus picks one channel,
 * while a bare id such as "wisher_8" finds mails and text messages together. Gives "" when nothing
 * was sent.
 */
const sentBy = (name: string): string =>
  readdirSync(join(shop.folder, 'outbox'))
    .filter((file) => file.endsWith(` ${name}.txt`))
    .map((file) => readFileSync(join(shop.folder, 'outbox', file), 'utf8'))
    .join('\n')

describe('a campaign', () => {
  // Reckoned from the constant, not from Date.now(): this line runs while the tests are being
  // collected, before beforeAll has set the clock.
  const tomorrow = new Date(atNoon + 86_400_000).toISOString()
  const later = { event_sheduled: '1', eventDateTime: tomorrow }
  const campaign = { customers: to('customer_3'), message: 'Hi CUSTOMER', status: 'pending' }
  /** Of the first one that a new shop is given. */
  const _id = 'cmp_5'

  it('waits for its time, and can be changed and deleted until then', async () => {
    await post('crm/create', { ...campaign, ...later, isTemplate: true, templateTypeName: 'Sale' })
    const waiting = await stored<Campaign>(_id)
    expect(waiting).toMatchObject({ status: 'pending', eventDateTime: Date.parse(tomorrow) })
    expect(await stored('ct_5')).toMatchObject({ name: 'Sale', templates: [{ message: 'Hi CUSTOMER' }] })
    // One second ago, so the update itself sends the campaign. One customer reached is enough for
    // "completed", though customer_999 fails.
    const now = { ...waiting, event_sheduled: '1', eventDateTime: Date.now() - 1000, $index: 4 }
    await admin.call('PUT', 'crm/update', { ...now, customers: to('customer_3', 'customer_999') })
    expect(await stored(_id)).toMatchObject({
      status: 'completed',
      customers: [
        { _id: 'customer_3', status: 'completed' },
        { _id: 'customer_999', status: 'failed' },
      ],
    })
    expect(sentBy(`sms ${_id}`)).toBe('To: 9800000003\n\nHi Anu\n')
    // The copy sent here still says "pending". The refusal shows that the stored status decides,
    // not the one in the request.
    expect(await admin.call('DELETE', 'crm/delete', waiting)).toMatchObject(
      refused('This campaign has been sent already'),
    )
  })

  it('files its message as a template when it is made, and never when it is edited', async () => {
    await post('crm/create', { ...campaign, ...later, isTemplate: true, templateTypeName: 'Sale' })
    // The whole list of texts is compared before and after the edit, so a template that was added,
    // changed or dropped would show.
    const texts = async () => (await stored<TemplateType>('ct_5')).templates.map(({ message }) => message)
    const before = await texts()
    const waiting = await stored<Campaign>(_id)
    await admin.call('PUT', 'crm/update', { ...waiting, message: 'Hello CUSTOMER' })
    expect(await stored(_id)).toMatchObject({ message: 'Hello CUSTOMER', status: 'pending' })
    expect(await texts()).toEqual(before)
  })

  it('waits for the morning when its time comes at night', async () => {
    // Noon and ten hours is 22:00, and the campaign was due at 21:59: its time has come, but it is
    // night.
    vi.setSystemTime(atNoon + 10 * 3_600_000)
    const time = new Date(Date.now() - 60_000).toISOString()
    await post('crm/create', { ...campaign, event_sheduled: '1', eventDateTime: time })
    // Set back before the checks, so that one that fails does not leave the later tests at night.
    vi.setSystemTime(atNoon)
    expect(await stored(_id)).toMatchObject({ status: 'pending' })
    expect(sentBy(`sms ${_id}`)).toBe('')
  })

  it('has failed when it reached nobody', async () => {
    // 1e12 milliseconds lie in 2001, so this replaces tomorrow's date with one long past and the
    // campaign is tried at once.
    await post('crm/create', { ...campaign, ...later, customers: to('customer_999'), eventDateTime: 1e12 })
    expect(await stored(_id)).toMatchObject({ status: 'failed' })
  })

  it.each([
    [{ ...campaign, message: ' ' }, 'Please enter a message'],
    [{ ...campaign, customers: [] }, 'Please choose the customers'],
  ])('is refused as %j', async (record, message) => {
    expect(await post('crm/create', record)).toMatchObject(refused(message))
  })

  // The day includes 09:00 and ends before 21:00: 08:59 moves to 09:00 of the same day, 20:59
  // stays, and 21:00 moves to 09:00 of the next day.
  it('goes out by day when it is sent at night', () => {
    const at = (time: string) => Date.parse(`2026-05-14T${time}:00+05:30`)
    const sentAt = (time: string) => nextSendingTime(at(time), defaultSettings())
    expect([sentAt('08:59'), sentAt('09:00'), sentAt('20:59'), sentAt('21:00')]).toEqual([
      ...[at('09:00'), at('09:00'), at('20:59'), at('09:00') + 86_400_000],
    ])
  })
})

describe('templates and visits', () => {
  it('keeps the names of template types apart, and the default ones as they are', async () => {
    const birthday = await stored<TemplateType>('ct_1')
    const rename = { ...birthday, name: 'Cake' }
    expect(await post('crm/crmTemplate', rename)).toMatchObject(refused('birthday keeps its name'))
    // A record can be marked as deleted in two ways, and a default type must withstand both.
    for (const mark of [{ deleted: '1' }, { _deleted: true }])
      expect(await post('crm/crmTemplate', { ...birthday, ...mark })).toMatchObject({ status: 400 })
    // Without an _id this asks for a new type, so the name alone makes it collide.
    expect(await post('crm/crmTemplate', { name: 'bbc', templates: [] })).toMatchObject(
      refused('bbc already exists'),
    )
  })

  // lastTS is kept as a text of milliseconds, hence Number() to reckon with it and String() to
  // compare. A visit one second older leaves it alone, one a second newer replaces it.
  it('moves the last visit of a customer forward only', async () => {
    const { lastTS } = await stored<Customer>('customer_3')
    const visit = { customers: [{ _id: 'customer_3', name: 'Anu' }], total: 12.5 }
    const older = new Date(Number(lastTS) - 1000).toISOString()
    await post('crm/visit', { ...visit, date: older })
    expect(await stored('customer_3')).toMatchObject({ lastTS })
    const date = new Date(Number(lastTS) + 1000).toISOString()
    const first = await stored<Visit>('visit_43')
    await post('crm/visit', { ...first, date })
    expect(await stored('customer_3')).toMatchObject({ lastTS: String(Date.parse(date)) })
    // This copy still carries the older date. The stored visit gets the mark but keeps the newer
    // date, so deleting does not bring back old values.
    await post('crm/visit', { ...first, deleted: '1' })
    expect(await stored('visit_43')).toMatchObject({ deleted: '1', date })
  })
})

describe('a loyalty card', () => {
  const keys = 'customersLoyality/createOrUpdateCustomersLoyality'

  // The two forms name their fields differently: one sends person_id and value, the other customer
  // and customersLoyalityvalue. Both end up in the same stored fields, with the number as text and
  // the value with two decimals.
  it('is saved from either form, under a number of its own', async () => {
    await post(keys, { customersLoyality_id: '', person_id: '3', customersLoyality_number: 77, value: '250' })
    const [card] = (
      await admin.call<{ customersLoyality: LoyaltyCard[] }>(
        'GET',
        'customersLoyality/customersLoyalityValue',
        { customer_id: '3' },
      )
    ).body.customersLoyality
    expect(card).toMatchObject({
      customersLoyality_number: '77',
      value: '250.00',
      first_name: 'Anu',
      custom10: 0,
    })
    const { customersLoyality_id } = card!
    const edit = {
      customersLoyality_id,
      customer: '25',
      customersLoyality_number: '78',
      customersLoyalityvalue: 1,
    }
    await post(keys, edit)
    // From a device that has not heard of that.
    expect(await post(keys, { ...card, value: '250' })).toMatchObject(
      refused('This card was changed meanwhile: please open it again'),
    )
    // Still what the second form saved: the refused record has changed nothing.
    expect(await stored(card!._id)).toMatchObject({
      person_id: '25',
      customersLoyality_number: '78',
      value: '1.00',
    })
    expect(await post(keys, { customersLoyality_number: '78', value: 5 })).toMatchObject(
      refused('There is a card 78 already'),
    )
    // An empty value is refused, not taken for zero.
    expect(await post(keys, { ...edit, customersLoyalityvalue: '' })).toMatchObject(
      refused('Please enter the value of the card'),
    )
    // A deleted card is really gone, unlike visits and feedback forms, which stay with a mark.
    await admin.call('GET', 'customersLoyality/delete', { customersLoyality_id })
    expect(await stored(card!._id)).toMatchObject({ error: 'not_found' })
  })

  it('has rules whose dates are kept in milliseconds', async () => {
    const startDate = '2026-01-01T00:00:00.000Z'
    await post('loyalty/save', { _id: 'loyalty', pointRuleArray: [{ min: 1, max: 2 }], startDate })
    expect(await stored('loyalty')).toMatchObject({
      pointRuleArray: [{ min: 1, max: 2 }],
      startDate: Date.parse(startDate),
    })
  })
})

it('keeps feedback forms under ids of their own, and has no replies before customers have answered', async () => {
  const form = [{ question: 'Anything else?' }]
  await post('feedback/addFeedback', { generated_form: { title: 'Service', form } })
  const added = await storedDocument<FeedbackForm>(shop, 'coredb', 'feedback_2')
  expect(added).toMatchObject({ id: 2, title: 'Service', form })
  const period = { dateStart: '2020-01-01T00:00:00.000Z', dateEnd: new Date().toISOString(), form: null }
  expect((await post('feedback/getRepliesForForm', period)).body).toEqual({ data: [] })
  await post('feedback/deleteFeedBackForm', added)
  expect(await storedDocument(shop, 'coredb', 'feedback_2')).toMatchObject({ deleted: '1' })
})

describe('in time', () => {
  let data: Storage
  const at = (time: string) => Date.parse(`2027-${time}:00+05:30`)
  // 04:00 UTC is 09:30 at +05:30; the date in 1970 plays no part. Days 1 and 3 are Monday and
  // Wednesday, and 1 March 2027 is a Monday.
  const half9 = { timeOfDayArr: ['1970-01-01T04:00:00.000Z'], dayOfWeekArr: [1, 3] }
  const common = {
    ...half9,
    status: 'pending',
    customers: to('customer_3', 'customer_25'),
    sentUntil: at('03-01T00:00'),
  }
  // At +05:30 both ends fall on the next day, at 00:30: the schedule runs from Tuesday 2 March to
  // Monday 8 March.
  const schedule = {
    ...common,
    _id: 'schedule_9',
    message: 'Monday',
    startDate: '2027-03-01T19:00:00.000Z',
    endDate: '2027-03-07T19:00:00.000Z',
  }
  const wisher = { ...common, _id: 'wisher_9', message: 'CUSTOMER', type: 'birth_date', repeat: 'false' }

  beforeEach(async () => {
    // The database can be open only once at a time, so the shop has to let go of it before the
    // test opens the same folder.
    await shop.stop()
    data = await openData(shop.folder, 'pharmacy', false)
    await data.alone(async () => {
      // Anu was born on 31 March.
      const leapling = {
        ...(await data.maindb.get<Customer>('customer_25'))!,
        birth_date: '1992-02-29T00:00:00Z',
      }
      // Leaves just two birthdays, 31 March and 29 February, so that no other customer sets off a
      // greeting. customer_25 is among those cleared, which is why its new date has to be saved
      // after them.
      const others = (await data.maindb.all<Customer>('customer_')).filter(({ _id }) => _id !== 'customer_3')
      data.maindb.saveAll(others.map((customer) => ({ ...customer, birth_date: '' })))
      data.maindb.save(leapling)
    })
  })
  afterEach(() => data.close())

  it('tells the replies of a period, to one form or to all', async () => {
    const reply = (day: string, form: number) => ({
      _id: `fb${at(`${day}T12:00`)}_${form}`,
      c: '3',
      answer: ['Good'],
    })
    const [first, second, late] = [reply('03-02', 1), reply('03-03', 2), reply('03-09', 1)]
    await data.alone(() => data.coredb.save(first!, second!, late!))
    const period = { dateStart: new Date(at('03-01T00:00')), dateEnd: new Date(at('03-08T00:00')) }
    const ask = async (form: unknown) => {
      // Turns the dates into texts, as they would arrive in a request; the handler is called
      // directly because the server is stopped.
      const params = JSON.parse(JSON.stringify({ ...period, form }))
      const handler = feedback['feedback/getRepliesForForm']!
      const { data: rows } = (await handler({ shop: data, params } as never)) as {
        data: { key: { _id: string } }[]
      }
      return rows.map(({ key }) => key._id)
    }
    // An empty form asks for all replies. The one of 9 March is missing from both answers, as the
    // period ends on 8 March.
    expect([await ask(''), await ask(2)]).toEqual([[first!._id, second!._id], [second!._id]])
  })

  it('mails the figures of the day on its week days, and on the last day of a shorter month', async () => {
    const report = { _id: 'autoReport_9', status: 'pending', dayOfWeekArr: [1], dayOfMonth: 31, sentUntil: 0 }
    // 1 March is a Monday and 2 March is not. April has no 31st, so its 30th stands in. A
    // sentUntil of 0 brings up no arrears: the run at 20:59 sends nothing.
    const times = ['03-01T20:59', '03-01T21:01', '03-02T21:01', '04-30T21:01']
    expect(await sentAt({ ...report, emailArr: ['owner@example.com', 'nobody'] }, ...times)).toEqual([
      ...['03-01T21:01', '04-30T21:01'],
    ])
    expect(sentBy('mail autoReport_9')).toMatch(/^To: owner@example.com\n\nSales of 2027-03-01\n/)
  })

  // Saves the record, runs the sender once for each time in the given order, and returns the times
  // at which the outbox grew for this _id. The runs build on each other, so times must ascend, and
  // a second record in one test needs its own _id.
  async function sentAt(record: object, ...times: string[]): Promise<string[]> {
    await data.alone(() => data.maindb.save(record as never))
    const { _id } = record as ScheduledCampaign | Wisher
    const counts: string[] = []
    for (const time of times) {
      const before = sentBy(_id).length
      // The time is handed over; the faked clock still stands in December 2026.
      await data.alone(() => sendWhatIsDue({ ...data, folder: shop.folder } as never, at(time)))
      if (sentBy(_id).length > before) counts.push(time)
    }
    return counts
  }

  it('sends a schedule on its days between the first and the last, once at each time', async () => {
    // Monday 1 March is before the first day, 09:29 is too early, 20:00 would be a second time,
    // and 4 March is a Thursday. On 8 March the run at 12:00 makes up for 09:30; 10 March is past
    // the end.
    const times = ['03-01T09:31', '03-03T09:29', '03-03T09:30', '03-03T20:00', '03-04T09:31', '03-08T09:29']
    expect(await sentAt(schedule, ...times, '03-08T12:00', '03-10T12:00')).toEqual([
      '03-03T09:30',
      '03-08T12:00',
    ])
  })

  // What falls due at night goes out at 09:00, once, even if that day is not one of its week days:
  // Monday 22:00 is sent on Tuesday. A greeting missed by day is also made up next morning, but
  // not a week later.
  it.each([
    ['schedule', schedule, '22:00', ['03-02T08:59', '03-02T09:00'], ['03-02T09:00']],
    ['schedule', schedule, '07:00', ['03-03T08:59', '03-03T09:00', '03-03T09:15'], ['03-03T09:00']],
    ['wisher', wisher, '22:00', ['03-31T22:10', '04-01T09:00', '04-01T09:01'], ['04-01T09:00']],
    ['missed wisher', wisher, '10:00', ['03-31T22:10', '04-01T09:00'], ['04-01T09:00']],
    ['wisher of last week', wisher, '10:00', ['04-07T10:00'], []],
  ])('writes to nobody at night: a %s', async (name, record, time, runs, expected) => {
    const timeOfDayArr = [`1970-01-01T${time}:00+05:30`]
    // The wisher starts on 31 March, so that the birthday kept on 1 March is not outstanding as
    // well.
    const sentUntil = at(record === wisher ? '03-31T00:00' : '03-01T00:00')
    const first = { startDate: '2027-02-28T19:00:00.000Z', onType: 'true', dayOfWeekArr: [1, 3] }
    // The id has to keep the prefix of its kind: "missed wisher" at 10:00 becomes
    // "missedwisher_10" and then "wisher_0_10", while "schedule_22" stays as it is.
    const _id = `${name.replaceAll(' ', '')}_${time.slice(0, 2)}`.replace(/^.*wisher/, 'wisher_0')
    expect(await sentAt({ ...record, ...first, timeOfDayArr, sentUntil, _id }, ...runs)).toEqual(expected)
  })

  it('greets whoever is in the register on the day, less those who want no messages', async () => {
    const one = (id: number) => ({
      _id: `customer_90${id}`,
      person_id: `90${id}`,
      first_name: `New${id}`,
      email: `${id}@example.com`,
      phone_number: `970000000${id}`,
      birth_date: '1990-06-01T12:00:00Z',
    })
    // The number is listed with 91 in front and the customer's is without it, yet they match. It
    // stops the mail to that customer too, not just the text message.
    const dnd = { _id: 'dnd_9', numberArr: ['919700000002'], lastUpdated: at('06-01T00:00') }
    await data.alone(() => data.maindb.saveAll([one(1), one(2), { ...one(3), deleted: '1' } as never, dnd]))
    const since = {
      onType: 'true',
      sendEmail: true,
      sentUntil: at('06-01T00:00'),
      customers: to('customer_3'),
    }
    // customer_3 is listed but has no birthday on 1 June, so it gets nothing. That day is a
    // Tuesday: with onType "true" the week days do not count.
    await sentAt({ ...wisher, ...since, _id: 'wisher_8' }, '06-01T10:00')
    expect(sentBy('wisher_8').match(/To: .*/g)).toEqual(['To: 1@example.com', 'To: 9700000001'])
  })

  it('greets customers on their day, before it, or on the week days before it', async () => {
    const days = ['02-28', '03-01', '03-22', '03-24', '03-28', '03-29', '03-31'].map((day) => `${day}T10:00`)
    const since = { sentUntil: 0 }
    // In 2027 the birthday of 29 February is kept on 1 March. Three days before 31 March is the
    // 28th, a Sunday, so week days matter only with repeat. Eight days before reaches back to the
    // 23rd: Monday 22 is too early, Wednesday 24 and Monday 29 count, and the day itself does not.
    const cases: [object, string[]][] = [
      [{ onType: 'true', daysBefore: 0 }, ['03-01', '03-31']],
      [{ onType: 'false', daysBefore: 3 }, ['03-28']],
      [{ onType: 'false', daysBefore: 8, repeat: 'true' }, ['03-24', '03-29']],
    ]
    for (const [index, [own, expected]] of cases.entries())
      expect(await sentAt({ ...wisher, ...since, ...own, _id: `wisher_9${index}` }, ...days)).toEqual(
        expected.map((day) => `${day}T10:00`),
      )
  })

  it('writes to nobody when it cannot be noted that it did', async () => {
    // Has to be saved before writing is made to fail. The time used below, 8 March at 12:00, is
    // one at which this schedule would otherwise be sent.
    await data.alone(() => data.maindb.save({ ...schedule, _id: 'schedule_8' } as never))
    const log = vi.spyOn(console, 'error').mockImplementation(() => {})
    const batch = vi.spyOn(ClassicLevel.prototype, 'batch').mockImplementation(() => {
      throw new Error('IO error: 7.log: No space left on device')
    })
    const sending = data.alone(() =>
      sendWhatIsDue({ ...data, folder: shop.folder } as never, at('03-08T12:00')),
    )
    await expect(sending).rejects.toThrow('Nothing can be saved')
    // Writing works again before afterEach closes the storage. The outbox consists of plain files
    // that the failing batch does not touch, so an empty one shows that noting comes before
    // sending.
    batch.mockRestore()
    log.mockRestore()
    expect(sentBy('schedule_8')).toBe('')
  })
})

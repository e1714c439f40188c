/*
 * Fills a new shop with past and planned customer care: message templates, campaigns, birthday
 * wishes, visits and loyalty cards. `addCustomerWork` takes the customers already in the books, so
 * they have to be added before it runs. It sets dates on some of them and hands slices of the same
 * list to the helpers, which build documents relative to `today`. The template and feedback lists
 * are also exported on their own.
 */
import type {
  Addressed,
  AutoReport,
  Campaign,
  DoNotDisturb,
  ScheduledCampaign,
  SendingStatus,
  TemplateType,
  Visit,
  Wisher,
} from '@/documents/campaigns'
import type { FeedbackForm } from '@/documents/feedback'
import { spareNumbers, type LoyaltyCard } from '@/documents/loyalty'
import type { Customer } from '@/documents/person'
import type { Books } from '../books/books'
import type { Repeating } from '../crm/sendWhatIsDue'
import { startOfDay } from './simulation'

const hour = 3_600_000
const day = 24 * hour
/** New shops stand in India. */
const localDay = (now: number) => startOfDay(now + 5.5 * hour)

/**
 * The order counts: it numbers the template ids, and `campaigns` picks its templates by position.
 */
const greetings: Record<string, string[]> = {
  birthday: ['Happy birthday CUSTOMER'],
  anniversary: ['Happy anniversary CUSTOMER'],
  bbc: ['We miss you, CUSTOMER! Come back this month and save 10 % on your next purchase.'],
  custom: ['Dear CUSTOMER, new goods have arrived. Come and see!'],
}

/**
 * The ids start at 1, so `bbc`, third in the list, becomes `ct_3`.
 */
export const templateTypes: TemplateType[] = Object.entries(greetings).map(([name, messages], index) => ({
  _id: `ct_${index + 1}`,
  name,
  templates: messages.map((message) => ({ message })),
}))

export const feedbackForms: FeedbackForm[] = [
  {
    _id: 'feedback_1',
    id: 1,
    title: 'Your last visit',
    form: [
      {
        question: 'How were you served?',
        answer_type: '1',
        answer_number: '3',
        answer: { 0: { value: 'Very friendly' }, 1: { value: 'Friendly' }, 2: { value: 'Could be better' } },
      },
      { question: 'What should we do better?' },
    ],
  },
]

const addressed = (customers: Customer[], status: SendingStatus): Addressed[] =>
  customers.map(({ _id }) => ({ _id, status }))

/** The day so many days from now, in another year. */
const birthday = (today: number, ahead: number, year: number) => {
  // Adding the days first lets the date run over into the next month or year; only its month and
  // day are kept. 29 February becomes 1 March in a year without a leap day.
  const date = new Date(today + ahead * day)
  return new Date(Date.UTC(year, date.getUTCMonth(), date.getUTCDate())).toISOString()
}

/** What a shop has done to see its customers again: something stands in every list, and somebody has a birthday. */
export function addCustomerWork(books: Books, now: number): void {
  // The shift by five and a half hours comes before the day is cut, so 20:00 UTC is passed on as
  // 01:30 of the next day.
  const today = localDay(now)
  // Whose every figure is known stays as they are.
  const customers = books.ofType<Customer>('customer').filter(({ person_id }) => Number(person_id) > 4)
  // Counts positions in the filtered list, not person ids: `everyNth(40, 5)` takes positions 5,
  // 45, 85 and so on.
  const everyNth = (count: number, first = 0) => customers.filter((_, index) => index % count === first)
  // Anniversaries lie a week apart, beginning today: the third customer chosen has one in 14 days,
  // dated 1987.
  everyNth(3).forEach((customer, index) => {
    customer.anniversary = birthday(today, (index * 7) % 365, 1985 + (index % 30))
  })
  // The first three have their birthday today, so there is somebody to greet at once. The fourth
  // follows in 3 days, born in 1991.
  everyNth(40, 5).forEach((customer, index) => {
    customer.birth_date = birthday(today, index < 3 ? 0 : index, 1970 + index * 7)
  })
  // `visits` also updates the customers it is given, beyond returning documents. The last two
  // customers go on the do-not-disturb list, with 91 put before their phone numbers.
  books.add(
    ...templateTypes,
    ...campaigns(customers, today),
    ...repeating(customers, today),
    ...visits(customers, today),
    ...everyNth(11, 2).map(loyaltyCard),
    {
      _id: 'dnd_1',
      numberArr: customers.slice(-2).map(({ phone_number }) => `91${phone_number}`),
      lastUpdated: today,
    } satisfies DoNotDisturb,
    {
      _id: 'autoReport_1',
      dayOfWeekArr: [1],
      emailArr: ['owner@example.com'],
      status: 'completed',
    } satisfies AutoReport,
  )
}

function campaigns(customers: Customer[], today: number): Campaign[] {
  // Skips the birthday and anniversary templates by position.
  const [, , bbc, custom] = templateTypes
  const sent = (
    index: number,
    daysAgo: number,
    templateType: TemplateType,
    people: Customer[],
  ): Campaign => ({
    _id: `cmp_${index}`,
    customers: addressed(people, 'completed'),
    status: 'completed',
    message: templateType.templates[0]!.message,
    templateType,
    eventDateTime: today - daysAgo * day + 5 * hour,
  })
  // The ends of the slices are exclusive, so the first campaign reaches 22 customers. A shop with
  // fewer customers just gets shorter lists.
  return [
    sent(1, 41, bbc!, customers.slice(10, 32)),
    sent(2, 20, custom!, customers),
    sent(3, 6, bbc!, customers.slice(40, 55)),
    {
      _id: 'cmp_4',
      customers: addressed(customers.slice(0, 60), 'pending'),
      status: 'pending',
      message: 'Dear CUSTOMER, our festival sale begins tomorrow.',
      templateType: custom,
      event_sheduled: '1',
      eventDateTime: today + 3 * day + 5 * hour,
    },
  ]
}

function repeating(customers: Customer[], today: number): (Repeating & (ScheduledCampaign | Wisher))[] {
  const everyDay = [0, 1, 2, 3, 4, 5, 6]
  // All three documents address every customer passed in and start with `sentUntil` a day after
  // `today`.
  const common = { customers: addressed(customers, 'pending'), sentUntil: today + day }
  const wisher = {
    ...common,
    timeOfDayArr: ['1970-01-01T04:30:00.000Z'],
    dayOfWeekArr: everyDay,
    repeat: 'false' as const,
  }
  // Only the time in `timeOfDayArr` has a meaning, the date being 1970 throughout. 04:00 and 11:30
  // UTC are 9:30 and 17:00 in India.
  return [
    {
      ...common,
      _id: 'schedule_1',
      status: 'pending',
      message: 'Weekend offer: 5 % off everything, CUSTOMER!',
      dayOfWeekArr: [6, 0],
      timeOfDayArr: ['1970-01-01T04:00:00.000Z', '1970-01-01T11:30:00.000Z'],
      startDate: new Date(today - 20 * day).toISOString(),
      endDate: new Date(today + 40 * day).toISOString(),
    },
    {
      ...wisher,
      _id: 'wisher_1',
      status: 'pending',
      message: 'Happy birthday CUSTOMER',
      type: 'birth_date',
      onType: 'true',
      daysBefore: 0,
    },
    {
      ...wisher,
      _id: 'wisher_2',
      status: 'completed',
      message: 'Your anniversary is near, CUSTOMER. Look at our gifts!',
      type: 'anniversary',
      onType: 'false',
      daysBefore: 3,
    },
  ]
}

const comments = ['Asked for a catalogue', 'Wants to be called back', '']

/** Two a day for three weeks, the last ones yesterday. */
function visits(customers: Customer[], today: number): Visit[] {
  const count = 42
  return Array.from({ length: count }, (_, index) => {
    // Two neighbouring indexes share a day: 0 and 1 give 21 days ago, 40 and 41 give 1. The even
    // one comes at 5 hours, the odd one at 12.
    const time = today - Math.ceil((count - index) / 2) * day + (index % 2 ? 12 : 5) * hour
    // Every fifth visit, from the first on, has two customers and the others one. The step of 3
    // keeps visits from sharing a customer; past the end of the list a visit has none.
    const visitors = customers.slice(index * 3, index * 3 + (index % 5 ? 1 : 2))
    // Keeps the later time, so that a visit can't move a customer's last contact back.
    for (const visitor of visitors) visitor.lastTS = String(Math.max(time, Number(visitor.lastTS ?? 0)))
    return {
      _id: `visit_${index + 1}`,
      date: new Date(time).toISOString(),
      total: 120 + ((index * 377) % 4800),
      comments: comments[index % 3],
      customers: visitors.map(({ _id, first_name }) => ({ _id, name: first_name })),
    }
  })
}

/**
 * The value runs through eight steps between 200 and 1950: index 0 gives 200.00 and index 1 gives
 * 950.00.
 */
const loyaltyCard = ({ person_id, first_name, last_name }: Customer, index: number): LoyaltyCard => ({
  _id: `customersLoyality_${index + 1}`,
  customersLoyality_id: String(index + 1),
  person_id,
  first_name,
  last_name,
  customersLoyality_number: String(4101 + index * 7),
  value: (((index * 3) % 8) * 250 + 200).toFixed(2),
  record_time: '1777609800000',
  ...spareNumbers(),
})

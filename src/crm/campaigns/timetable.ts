/*
 * Holds the form for what is sent repeatedly: week days, times of day, and either a first and last
 * day or a wisher's occasion with its days ahead. Choices are added one by one, and
 * `completeTimetable` has to succeed before the screen moves on. It removes what a wisher doesn't
 * use, checks the rest and adds the choices still in the fields. The complaints are getters, so
 * the form can show them before anybody asks to go on.
 */
import { isDaysBefore, longestAhead, type Wisher } from '@/documents/campaigns'
import { shopClock } from '@/frame/writing/shopClock'
import { momentInShop } from '@/frame/writing/shopZone'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { midnight } from '../personalDays'
import { tell } from '../saveRecord'
import { addWeekDays } from '../weekDays'

/** The form of what repeats, with the choices that are not added yet. */
export interface TimetableForm extends Partial<Pick<Wisher, 'type' | 'onType' | 'repeat' | 'daysBefore'>> {
  /**
   * Monday is 1, and all days together are 0 to 6, kept in the order in which they were added.
   */
  dayOfWeekArr: number[]
  /**
   * Only the time on the shop's clock counts; the date is 1 January 1970 throughout.
   */
  timeOfDayArr: Date[]
  startDate?: Date
  endDate?: Date
  /** "every" or the name of a week day. */
  day: string
  /** "09:30" */
  time: string
}

/**
 * Starts now and ends a month later. The default is worked out on each call, so a new form gets
 * the current time and arrays of its own.
 */
const newTimetable = (now = new Date(shopClock.now())): TimetableForm => ({
  dayOfWeekArr: [],
  timeOfDayArr: [],
  startDate: now,
  endDate: midnight(now, { months: 1 }),
  day: 'every',
  time: '',
})

/** When a scheduled campaign or a wisher is sent. */
export function installTimetable<S extends RootState>(screen: S) {
  const scope = install(screen, {
    schedule: newTimetable(),

    /** Of what is sent before the day, and of what is sent between two days. */
    get daysComplaint(): string | undefined {
      const { onType, daysBefore } = scope.schedule
      // A missing number is no complaint here; `completeTimetable` reports it as a required field.
      const isWrong = onType === 'false' && daysBefore !== undefined && !isDaysBefore(daysBefore)
      return isWrong ? `Please enter 0 to ${longestAhead} days` : undefined
    },
    get endComplaint(): string | undefined {
      const { startDate, endDate } = scope.schedule
      // Compares whole days, so a schedule may begin and end on the same one, whatever the hours.
      const isWrong = startDate && endDate && midnight(endDate) < midnight(startDate)
      return isWrong ? 'The last day comes before the first' : undefined
    },

    clearSchedule(): void {
      scope.schedule = newTimetable()
    },

    addWeekDay(day: string): void {
      if (!day) return
      // Fills the array in place, and one choice can add several days: "every" stands for the
      // whole week.
      addWeekDays(scope.schedule.dayOfWeekArr, day)
      scope.schedule.day = ''
    },
    deleteDay: (index: number) => void scope.schedule.dayOfWeekArr.splice(index, 1),

    addTime(time: string): void {
      if (!time) return
      const [hours, minutes] = time.split(':').map(Number)
      // "09:30" becomes 9 and 30 and then the moment at which the shop's clock shows that time. In
      // a shop five and a half hours ahead of UTC this is 04:00 UTC, whatever the zone of the
      // device.
      const date = momentInShop(new Date(1970, 0, 1, hours, minutes))
      const { timeOfDayArr } = scope.schedule
      // Compared by milliseconds, since two Date objects for the same time are never equal
      // themselves.
      if (timeOfDayArr.some((other) => other.getTime() === date.getTime()))
        return void tell({ title: 'Duplicate', text: 'Time already exists' })
      timeOfDayArr.push(date)
      scope.schedule.time = ''
    },
    deleteTime: (index: number) => void scope.schedule.timeOfDayArr.splice(index, 1),

    /** What was chosen last counts, too, whether it was added or not. */
    completeTimetable(isWisher: boolean): boolean {
      const { schedule } = scope
      if (isWisher) {
        // A new form comes with both dates filled in, and the whole schedule is copied into the
        // record; without this a wisher would carry them along.
        delete schedule.startDate
        delete schedule.endDate
        // Has to precede the check below, which refuses a wisher whose `daysBefore` is undefined.
        if (schedule.onType === 'true') schedule.daysBefore = 0
      }
      const { type, daysBefore, startDate, endDate } = schedule
      // A wisher needs its occasion and the days ahead, where 0 counts as given; a schedule needs
      // both dates.
      if (isWisher ? !type || daysBefore === undefined : !startDate || !endDate) {
        void tell({ title: 'Warning', text: 'Fill all the required fields' })
        return false
      }
      const complaint = isWisher ? scope.daysComplaint : scope.endComplaint
      if (complaint) {
        void tell({ title: 'Warning', text: complaint })
        return false
      }
      // Only after all checks, so a refused form adds nothing. An untouched day field still says
      // "every" and adds the whole week; once a day was added the field is empty and adds no more.
      scope.addWeekDay(schedule.day)
      scope.addTime(schedule.time)
      return true
    },
  })
  return scope
}

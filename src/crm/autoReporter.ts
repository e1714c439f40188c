/*
 * Lists the report schedules with their status switches and holds the form for a new one. Days and
 * addresses gather in `scope.schedule` until `create` adds the last choices, saves a pending
 * record, empties the form and leaves. Deleting goes through the same server call, as a change of
 * the stored record.
 */
import { campaignServerApis } from '@/api/campaignServerApis'
import type { AutoReport } from '@/documents/campaigns'
import { goFromHere } from '@/frame/navigation/navigation'
import { onShopClock } from '@/frame/writing/shopDates'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { campaignSvc } from './campaignSvc'
import { askToDelete, saveRecord, tell } from './saveRecord'
import { installSwitches } from './statusSwitch'
import { addWeekDays } from './weekDays'

export type AutoReporterScope = ReturnType<typeof autoReporter>

/**
 * A function, so that each form gets arrays of its own; a shared constant would keep the days and
 * addresses of the form before.
 */
const newSchedule = () => ({
  dayOfWeekArr: [] as number[],
  emailArr: [] as string[],
  dayOfMonth: undefined as Date | undefined,
  /** "every" or the name of a week day, not added yet. */
  day: 'every',
  email: '',
})

/** To whom the server mails the shop's reports, and on which days. */
export function autoReporter(screen: RootState) {
  const list = installSwitches<RootState, AutoReport>(
    screen,
    campaignSvc.getAutoReporterArr,
    campaignServerApis.autoReporterApi,
  )
  const scope = install(list, {
    schedule: newSchedule(),

    clearSchedule(): void {
      scope.schedule = newSchedule()
    },
    addWeekDay(day: string): void {
      if (!day) return
      addWeekDays(scope.schedule.dayOfWeekArr, day)
      scope.schedule.day = ''
    },
    deleteDay: (index: number) => void scope.schedule.dayOfWeekArr.splice(index, 1),
    addEmail(email: string): void {
      if (!email) return
      const { emailArr } = scope.schedule
      if (emailArr.includes(email)) return void tell({ title: 'Duplicate', text: 'Email already exists' })
      emailArr.push(email)
      scope.schedule.email = ''
    },
    deleteEmail: (index: number) => void scope.schedule.emailArr.splice(index, 1),

    async create(): Promise<void> {
      const { schedule } = scope
      // Taken before the first await, while this screen is still the one that asked.
      const go = goFromHere()
      // A choice left in the field counts too: an untouched form still holds "every" here. Must
      // come before the record copies the schedule.
      scope.addWeekDay(schedule.day)
      scope.addEmail(schedule.email)
      const record = {
        ...schedule,
        dayOfMonth: onShopClock(schedule.dayOfMonth)?.date(),
        status: 'pending' as const,
      }
      // A failed save leaves the form filled, so that it can be sent again.
      if (!(await saveRecord(campaignServerApis.autoReporterApi, record))) return
      scope.clearSchedule()
      await tell({ title: 'Success', text: 'New auto report schedule created!' })
      await go('app.permitted_modules')
    },
    async deleteReporter(report: AutoReport): Promise<void> {
      if (!(await askToDelete())) return
      // The record is marked, not removed; the marks go into a copy, so the listed report stays as
      // it is when the save fails.
      const mark = { deleted: '1', status: 'completed' as const }
      if (await saveRecord(campaignServerApis.autoReporterApi, { ...report, ...mark }))
        void tell({ title: 'Success', text: 'Reporter deleted!' })
    },
  })
  return scope
}

import { tell } from './saveRecord'

/** By their numbers. */
export const weekdayArr = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']

/** Adds the day of that name, or with "every" all seven; each that stands there already is told. */
export function addWeekDays(days: number[], choice: string): void {
  const added = choice === 'every' ? weekdayArr.keys() : [weekdayArr.indexOf(choice)]
  for (const day of added) {
    if (days.includes(day)) void tell({ title: 'Duplicate', text: 'Day already exists' })
    else days.push(day)
  }
}

/*
 * Decides whether the employee form can be saved and which messages it shows meanwhile.
 * `checkEmployee` lets `brokenRules` try the whole form, then holds back the messages that wait
 * for their field to be visited. Nothing is remembered between calls: the answer follows from the
 * arguments alone.
 */
import type { EmployeeRecord } from '@/api/employeesServerApis'
import { isEmail } from '@/sharedRules/isEmail'

const shortest = 4

interface Rule {
  field: keyof EmployeeRecord
  isBroken: boolean
  text: string
  /** Said only once somebody has been in the field. */
  whenTouched?: boolean
}

/** What is still to be put right before an employee can be saved. */
function brokenRules(employee: EmployeeRecord, isNew: boolean, asksPassword: boolean): Rule[] {
  const { name, password = '', password_again = '', first_name, last_name, phone_number } = employee
  // Empty is not short, so a missing text breaks only the rule that asks for it: '' gives false,
  // 'abc' gives true, 'abcd' gives false.
  const isShort = (text: string) => !!text && text.length < shortest
  const rules: Rule[] = [
    { field: 'name', isBroken: isNew && !name, text: 'Username is required' },
    {
      field: 'name',
      isBroken: isNew && isShort(name),
      text: 'Username should contain minimum 4 charecters',
      whenTouched: true,
    },
    {
      field: 'password',
      isBroken: asksPassword && !password,
      text: 'Please Enter password',
      whenTouched: true,
    },
    {
      field: 'password_again',
      isBroken: asksPassword && !password_again,
      text: 'Please Confirm password',
      whenTouched: true,
    },
    {
      field: 'password',
      isBroken: asksPassword && (isShort(password) || isShort(password_again)),
      text: 'Password should contain minimum 4 charecters',
      whenTouched: true,
    },
    { field: 'first_name', isBroken: !first_name, text: 'Enter the First Name' },
    { field: 'last_name', isBroken: !last_name, text: 'Enter the Last Name' },
    { field: 'phone_number', isBroken: !phone_number, text: 'Enter the Phone number' },
  ]
  return rules.filter(({ isBroken }) => isBroken)
}

export interface EmployeeCheck {
  isComplete: boolean
  messages: string[]
}

export function checkEmployee(
  employee: EmployeeRecord,
  isNew: boolean,
  asksPassword: boolean,
  touched: readonly string[],
): EmployeeCheck {
  const broken = brokenRules(employee, isNew, asksPassword)
  // An untouched, empty form for a new employee breaks six rules; the two about missing passwords
  // wait, so four are said. With those four mended `said` is empty, and the password messages show
  // after all.
  const said = broken.filter(({ field, whenTouched }) => !whenTouched || touched.includes(field))
  return {
    isComplete: !broken.length && (!employee.email || isEmail(employee.email)),
    // Whoever has filled in the rest is told what the button still waits for.
    messages: (said.length ? said : broken).map(({ text }) => text),
  }
}

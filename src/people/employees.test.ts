/*
 * Tests the rights editor's rules on plain entries, then the whole way of an employee through a
 * practice shop: form, server, live list and a login with the resulting rights. The later tests
 * run `employeeCntrl` in an effect scope of their own, as a screen would, and stop it at the end.
 * Changes reach the list some time after the server has replied, which is why `eventually` stands
 * wherever the list is read after a save.
 */
import { effectScope } from 'vue'
import { beforeEach, describe, expect, it } from 'vitest'
import type { ModuleRights, UserEntitlements } from '@/documents/entitlements'
import { openPopups } from '@/frame/dialogs/popups'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { usePracticeShop } from '@/testing/practiceShop'
import { employeeCntrl } from './employeeCntrl'
import { employeeDataSvc, startEmployeeDataSvc } from './employeeDataSvc'
import { permissionRules } from './permissionRules'
import { permissionTree } from '../../server/permissions'

const { logIn } = usePracticeShop(startEmployeeDataSvc)
// Emptied in place, because the array is shared: the tests below count popups from zero.
beforeEach(() => void (openPopups.length = 0))

describe('the boxes of a module', () => {
  const entry = (allowed: string[]) => {
    const actions = ['makeSale', 'salesHistory'].map((name) => [name, { allowed: allowed.includes(name) }])
    return {
      desc: 'Sales',
      allowAll: false,
      allowNone: false,
      viewOnMenu: true,
      ...Object.fromEntries(actions),
    } as ModuleRights & Record<'makeSale' | 'salesHistory', { allowed: boolean; view?: { allowed: boolean } }>
  }

  it('allow and forbid everything in it, also what screens read further down', () => {
    const sales = entry(['makeSale'])
    sales.salesHistory.view = { allowed: false }
    permissionRules.allowAll(sales, true)
    // Taking the box back clears only its own flag. The actions keep the true that the line before
    // gave them, so the module stays on the menu.
    permissionRules.allowAll(sales, false)
    expect(sales).toMatchObject({
      viewOnMenu: true,
      salesHistory: { allowed: true, view: { allowed: true } },
    })
    permissionRules.allowNone(sales, true)
    expect(sales).toMatchObject({
      viewOnMenu: false,
      makeSale: { allowed: false },
      salesHistory: { allowed: false, view: { allowed: false } },
    })
  })

  it('take the module off the menu with its last right', () => {
    const sales = entry(['makeSale'])
    // `makeSale` was the one action allowed, so nothing is left to keep the module on the menu.
    permissionRules.allow(sales, sales.makeSale, false)
    expect(sales.viewOnMenu).toBe(false)
    permissionRules.allow(sales, sales.salesHistory, true)
    expect(sales.viewOnMenu).toBe(true)
  })

  it('let nobody change what they cannot open', () => {
    const { items } = permissionTree({ items: ['create'] }) as Record<string, any>
    const allowed = () => ['create', 'view', 'update', 'delete'].filter((name) => items[name].allowed)
    // Whoever may update must be able to open, so `view` comes along. Taking `view` away below
    // closes `update` and `delete` again, while `create` does not depend on it.
    permissionRules.allow(items, items.update, true)
    expect(allowed()).toEqual(['create', 'view', 'update'])
    permissionRules.allow(items, items.view, false)
    expect(allowed()).toEqual(['create'])
  })

  it('take a module without actions away with its only box', () => {
    const reports: ModuleRights = { desc: 'Reports', allowAll: true, allowNone: false, viewOnMenu: true }
    // With no actions inside, `allowAll` alone kept the module on the menu.
    permissionRules.allowAll(reports, false)
    expect(reports.viewOnMenu).toBe(false)
  })
})

it('begins a new employee within the rights of whoever hires, in the modules that the shop has', async () => {
  const hirer = permissionTree({ employees: ['create', 'view'], sales: ['makeSale'], customers: ['view'] })
  const names = { first_name: 'Uma', last_name: 'Rao', phone_number: '98' }
  const form = { name: 'uma', ...names, password: 'secret', profile: '', roles: [hirer] }
  await employeeDataSvc.createEmployee(form as never)
  await logIn('uma', 'secret')
  expect(rootState.userEntitlements).not.toHaveProperty('takeAway')

  const screen = effectScope()
  const scope = screen.run(() => employeeCntrl(createScope(rootState)))!
  // Tried again until it succeeds, since the template is still being fetched when the controller
  // has just been made.
  await eventually(() => scope.addNewEmployee())
  expect(scope.profiles).toEqual([])
  // Uma cannot give the usual profile, so none is chosen; `limitToOwn` has emptied the reports
  // module, to which she has no right.
  expect(scope.myEmployee).toMatchObject({ profile: '', roles: [{ reports: { viewOnMenu: false } }] })
  Object.assign(scope.myEmployee, names, { name: 'hired', password: 'secret', password_again: 'secret' })
  await scope.saveEmployee()
  expect(openPopups).toEqual([])
  await logIn('hired', 'secret')
  expect(rootState.userEntitlements).toMatchObject({
    sales: { viewOnMenu: true, makeSale: { allowed: true }, salesHistory: { allowed: false } },
    customers: { view: { allowed: true }, create: { allowed: false } },
    items: { viewOnMenu: false },
  })
  screen.stop()
})

it('makes an employee who can do what the form says, and changes nothing of the administrator', async () => {
  const screen = effectScope()
  const scope = screen.run(() => employeeCntrl(createScope(rootState)))!
  // The controller asks for the profiles after the template, so once they are there
  // `addNewEmployee` can be called without retrying.
  await eventually(() => expect(scope.profiles).toHaveLength(3))
  await scope.addNewEmployee()
  expect(scope.myEmployee).toMatchObject({ profile: 'salesProfile', gender: '0' })
  expect(scope.employeeCheck).toMatchObject({
    isComplete: false,
    messages: [
      'Username is required',
      'Enter the First Name',
      'Enter the Last Name',
      'Enter the Phone number',
    ],
  })
  const details = { name: 'gita', first_name: 'Gita', last_name: 'Pai', phone_number: '98' }
  // The two differ only in the capital S. The refusal comes before `elementAddCall` is set, so
  // saving again further down works.
  Object.assign(scope.myEmployee, details, { password: 'secret', password_again: 'Secret' })
  await scope.saveEmployee()
  expect(openPopups.at(-1)?.text).toBe("Password Don't Match")

  scope.myEmployee.password_again = 'secret'
  scope.changeProfile('')
  permissionRules.allowNone(scope.myEmployee.roles[0].customers!, true)
  // The first call runs up to its server request before the second starts, so the second finds
  // `elementAddCall` set and does nothing. The one popup is still that of the mismatch.
  await Promise.all([scope.saveEmployee(), scope.saveEmployee()])
  expect(openPopups).toHaveLength(1)
  await eventually(() =>
    expect(employeeDataSvc.getEmployeeDetailsByName('gita')).toHaveProperty('profile', ''),
  )
  await logIn('gita', 'secret')
  expect(rootState.userEntitlements).toMatchObject({
    customers: { viewOnMenu: false },
    sales: { viewOnMenu: true },
  })

  await logIn()
  const employee = (name: string) => employeeDataSvc.getAllEmployees().find((other) => other.name === name)!
  await scope.showEmployeeDetails(employee('gita'))
  scope.employeeForm.state = rootState.STATE.EDIT
  scope.myEmployee.city = 'Hubli'
  // Somebody else takes rights away meanwhile: they don't come back with the address.
  const roles = [JSON.parse(employee('gita').roles[0]!)] as [UserEntitlements]
  permissionRules.allowNone(roles[0].sales!, true)
  await employeeDataSvc.updateEmployee({ ...employee('gita'), roles })
  // The next save reads the current employee from the list, so the list must hold the reduced
  // rights first; otherwise the save would not meet the conflict this test is about.
  await eventually(() => expect(employee('gita').roles).toEqual([JSON.stringify(roles[0])]))
  await scope.saveEmployee()
  await eventually(() => expect(employee('gita').city).toBe('Hubli'))
  // The form never touched the rights, so its older tree must not replace the newer one.
  expect(employee('gita').roles).toEqual([JSON.stringify(roles[0])])

  await scope.showEmployeeDetails(employee('admin'))
  scope.employeeForm.state = rootState.STATE.EDIT
  // An empty profile is not 'adminProfile', so `updateEmployee` throws before it calls the server,
  // and the error ends up as a popup.
  scope.changeProfile('')
  await scope.saveEmployee()
  expect(openPopups.at(-1)?.text).toBe('Admin Role cannot be changed.')
  screen.stop()
})

/*
 * Drives the employees screen: one form serves to create, view and edit an employee, with saving
 * and deleting beside it. `openForm` is the way into both dialogs: it puts the working copy in
 * `myEmployee`, a second copy in `stored`, and resets `employeeForm`. Saving an existing employee
 * hands both copies, and the employee as listed now, to `onCurrent`, so that what others changed
 * meanwhile is not undone. `elements` arrives after construction, and `startingRights` can be
 * called only from then on.
 */
import { STATE } from '@/api/configDataSvc'
import type { EmployeeRecord } from '@/api/employeesServerApis'
import type { UserEntitlements } from '@/documents/entitlements'
import { onCurrent } from '@/documents/laterChanges'
import type { Employee } from '@/documents/person'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { go, stateParams } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { utilsSvc } from '@/frame/utilsSvc'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { employeeDataSvc, type EmployeeElements } from './employeeDataSvc'
import { checkEmployee, type EmployeeCheck } from './employeeRules'

const messageDuration = 2000

/** Templates hold the tree as JSON text or as it is. */
const treeOf = (stored: unknown): UserEntitlements =>
  typeof stored === 'string' ? JSON.parse(stored) : utilsSvc.clone(stored as UserEntitlements)

/**
 * Used for the employee that is opened and again for the one listed at saving, so that `onCurrent`
 * compares trees with trees, not a tree with JSON text.
 */
const formOf = (employee: Employee): EmployeeRecord => ({
  ...utilsSvc.clone(employee),
  roles: [treeOf(employee.roles[0])],
})

export type EmployeesScope = ReturnType<typeof employeeCntrl>

/** The employees of the shop, what each may do, and how they log in. */
export function employeeCntrl(screen: RootState) {
  const { from } = stateParams()
  let elements: EmployeeElements
  /** The employee in the dialog, as it was when it was opened. */
  let stored: EmployeeRecord

  // Going back by the device leads to the modules whatever `from` says; other ways back prefer
  // `from`.
  rootState.goBack = (byDevice) => go((!byDevice && from) || 'app.permitted_modules')

  const scope = install(installCommonToolkit(screen), {
    search: '',
    profiles: [] as string[],
    AdvanceDisplay: false,
    createEmployeeResponseMessage: '',
    employeeDeleteResponseMessage: '',

    /** The employee in the dialog: always a copy. */
    myEmployee: { name: '', roles: [{}] } as EmployeeRecord,
    employeeForm: {
      state: STATE.VIEW as (typeof STATE)[keyof typeof STATE],
      mayChange: true,
      /** The second page holds the rights. */
      basicInfo: true,
      showPasswordFields: false,
      /** Fields in which somebody has been. */
      touched: [] as string[],
      /** The module whose rights are open. */
      thisPermissionIndex: '',
    },

    get asksPassword(): boolean {
      const { state, showPasswordFields } = scope.employeeForm
      return state === STATE.CREATE || (state === STATE.EDIT && showPasswordFields)
    },
    /** Whether the first page is done, and what it says otherwise. */
    get employeeCheck(): EmployeeCheck {
      const { state, touched } = scope.employeeForm
      return checkEmployee(scope.myEmployee, state === STATE.CREATE, scope.asksPassword, touched)
    },

    get EmployeeList() {
      return employeeDataSvc.getEmployeesByName()
    },

    addNewEmployee(): Promise<void> {
      const profile = employeeDataSvc.getStartingProfile()
      return openForm({ ...elements.EmpStruct, roles: startingRights(), profile, gender: '0' }, STATE.CREATE)
    },

    showEmployeeDetails: (employee: Employee): Promise<void> => openForm(formOf(employee), STATE.VIEW),

    async closeEmployee(): Promise<void> {
      await Promise.all([newDialog.close(), detailsDialog.close()])
    },

    showPasswordFieldsClicked(): void {
      if (scope.employeeForm.showPasswordFields) return
      // With the fields switched off, two unequal passwords left behind would still make
      // `saveEmployee` refuse.
      delete scope.myEmployee.password
      delete scope.myEmployee.password_again
    },

    /** Rights that are set one by one begin anew, whatever they were before a profile was chosen. */
    changeProfile(profile = ''): void {
      scope.myEmployee.profile = profile
      // Not in CREATE: there the rights come from `addNewEmployee`, and boxes changed since then
      // stay as they are.
      if (!profile && scope.employeeForm.state === STATE.EDIT) scope.myEmployee.roles = startingRights()
    },

    /** For callers to come: rights are set one by one, and no profile can be chosen until this is called again. */
    toggleProfilePermission(): void {
      scope.myEmployee.profile = ''
      scope.AdvanceDisplay = !scope.AdvanceDisplay
    },

    async saveEmployee(): Promise<void> {
      const { myEmployee: employee } = scope
      // A second click during a save ends here. The flag is set only after the passwords were
      // compared, so a mismatch does not block the next try.
      if (scope.elementAddCall) return
      if ((employee.password ?? '') !== (employee.password_again ?? ''))
        return void showPopup({ title: 'Error', text: "Password Don't Match" })
      scope.elementAddCall = true
      const isNew = scope.employeeForm.state === STATE.CREATE
      const isInFront = stillInFront()
      try {
        const current = employeeDataSvc.getAllEmployees().find(({ name }) => name === employee.name)
        const { ok } = isNew
          ? await employeeDataSvc.createEmployee(employee)
          : await employeeDataSvc.updateEmployee(onCurrent(employee, stored, current && formOf(current)))
        // Only a literal false is a refusal; a reply without `ok` counts as success. The `finally`
        // below frees the flag on this way out too.
        if (ok === false) return scope.showError({ text: 'Employee Creation Failed' })
        if (isInFront()) void scope.closeEmployee()
        const message = 'Successfully Created/ Updated Employee'
        scope.showFlashMessage(message, messageDuration, 'createEmployeeResponseMessage')
      } catch (error) {
        scope.handleError(error)
      } finally {
        scope.elementAddCall = false
      }
    },

    /** Asked every time, whatever the settings say of questions. */
    async showDeleteEmployeeconfirm(): Promise<void> {
      // Read before the question, so that whoever is deleted is whoever was asked about, even if
      // `myEmployee` is replaced meanwhile.
      const { name } = scope.myEmployee
      const question = 'Are you sure you want to delete this employee name and details?'
      if (!(await showPopup({ title: 'DELETE', text: question }))) return
      const isInFront = stillInFront()
      try {
        const { data } = await employeeDataSvc.deleteEmployee(name)
        // Reached only when the server call succeeded; a failure goes to `catch` and leaves the
        // list alone.
        employeeDataSvc.forgetEmployee(name)
        if (isInFront()) void scope.closeEmployee()
        const message = JSON.stringify(data.message) ?? ''
        scope.showFlashMessage(message, messageDuration, 'employeeDeleteResponseMessage')
      } catch (error) {
        scope.handleError(error)
      }
    },
  })

  // Both dialogs need `scope`, so they come after it; the methods above use them only when called,
  // and by then they are set.
  const newDialog = screenDialog(() => import('@/screens/Employees/newEmoloyee.vue'), scope)
  const detailsDialog = screenDialog(() => import('@/screens/Employees/employeeDetails.vue'), scope)

  function openForm(employee: EmployeeRecord, state: typeof scope.employeeForm.state): Promise<void> {
    // Cloned before the form gets `employee`: if both were one object, each edit would change
    // `stored` too, and no difference would be left to find.
    stored = utilsSvc.clone(employee)
    scope.myEmployee = employee
    const mayChange = employeeDataSvc.mayChange(employee)
    const fresh = { state, mayChange, basicInfo: true, showPasswordFields: false, touched: [] }
    Object.assign(scope.employeeForm, fresh)
    return (state === STATE.CREATE ? newDialog : detailsDialog).open()
  }

  // `limitToOwn` strikes rights out of the very tree it is given, so it must get the fresh one
  // from `treeOf`, or the template itself would lose them.
  const startingRights = (): [UserEntitlements] => [
    employeeDataSvc.limitToOwn(treeOf(elements.EmpStruct.roles[0])),
  ]

  // Neither is waited for: until they resolve, `elements` is undefined and `profiles` is empty.
  void employeeDataSvc.getEmployeeElementJson().then((found) => (elements = found))
  void employeeDataSvc.getUserProfilesJson().then((names) => (scope.profiles = names))
  return scope
}

import { computed } from 'vue'
import { configDataSvc } from '@/api/configDataSvc'
import { employeesServerApis, type EmployeeRecord } from '@/api/employeesServerApis'
import {
  applyChange,
  createLiveCollection,
  documentOf,
  type CollectionItem,
} from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import { lackingRight, rightsHere, type UserEntitlements } from '@/documents/entitlements'
import { addressFields, fullName, type Employee } from '@/documents/person'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { rootState } from '@/state/rootState'
import { byFirstName, emptyForNull } from './personRules'
import { limitTo } from './permissionRules'

export interface EmployeeElements {
  /** What a new employee starts from; the first of `roles` may be JSON text. */
  EmpStruct: Omit<Employee, 'roles'> & { roles: [UserEntitlements | string] }
  employeePermissions: UserEntitlements
  grantPermission: unknown[]
}

const employees = createLiveCollection<Employee>()

const employeesByName = computed(() => byFirstName(employees.collection))

const idOf = (name: string) => `org.couchdb.user:${name}`

const currentAppType = () => rootState.appType ?? configDataSvc.getAppName()

/** Whoever is in the list stays, whatever app the document names later. */
const staysOut = ({ _id, deleted, APP_TYPE }: Employee): boolean =>
  !!deleted || (!documentOf(employees, _id) && APP_TYPE !== currentAppType())

const isAdministrator = (name: string): boolean => name === 'admin' || name === `admin_${currentAppType()}`

const profiles = () => (configDataSvc.getKassaroElement('kassaroProfiles') ?? {}) as Record<string, unknown>

/** Nobody gives rights that they lack themselves, but for the administrator. */
function mayGive(profile: unknown): boolean {
  const { loggedInEmployeeId = '', userEntitlements = {} } = rootState
  const tree = rightsHere((profile ?? {}) as UserEntitlements, currentAppType())
  return isAdministrator(loggedInEmployeeId) || !lackingRight(userEntitlements, tree)
}

const fieldsOfText = ['person_id', ...addressFields] as const

/** Everybody who can log in to this kind of shop. */
export const employeeDataSvc = {
  getAllEmployees: () => employees.collection,
  /** In the order of their first names. */
  getEmployeesByName: () => employeesByName.value,
  /** By login name; a record without fields when nobody has it. */
  getEmployeeDetailsByName: (name: string): Partial<CollectionItem<Employee>> =>
    documentOf(employees, idOf(name)) ?? {},
  /** For callers to come: several employees by their login names. */
  getEmployeesInfo: (names: string[]) =>
    Object.fromEntries(names.map((name) => [name, employeeDataSvc.getEmployeeDetailsByName(name)])),
  getLoggedInEmployee: () => employeeDataSvc.getEmployeeDetailsByName(rootState.loggedInEmployeeId ?? ''),

  getEmployeeElementJson: async () => configDataSvc.getKassaroElement('EmployeeElements') as EmployeeElements,
  /** The profiles that whoever is logged in can give. */
  getUserProfilesJson: async () => Object.keys(profiles()).filter((name) => mayGive(profiles()[name])),
  /** What a new employee starts with, if it can be given. */
  getStartingProfile(): string {
    const [, usual = ''] = Object.keys(profiles())
    return mayGive(profiles()[usual]) ? usual : ''
  },
  /** Whoever has more rights is changed by those who have them, too. */
  mayChange: ({ roles }: EmployeeRecord): boolean => mayGive(roles[0]),
  /** Takes out of a tree what whoever is logged in cannot give. */
  limitToOwn(tree: UserEntitlements): UserEntitlements {
    const { loggedInEmployeeId = '', userEntitlements = {} } = rootState
    if (!isAdministrator(loggedInEmployeeId)) limitTo(userEntitlements, tree)
    return tree
  },

  createEmployee: (employee: EmployeeRecord) =>
    employeesServerApis.createEmployeeApi(emptyForNull(employee, fieldsOfText)),
  async updateEmployee(employee: EmployeeRecord) {
    if (isAdministrator(employee.name) && employee.profile !== 'adminProfile')
      throw 'Admin Role cannot be changed.'
    return employeesServerApis.updateEmployeeApi(emptyForNull(employee, fieldsOfText))
  },
  deleteEmployee: (name: string) => employeesServerApis.deleteEmployeeApi(name),
  /** For whoever has just deleted this employee: the list need not wait for the databases. */
  forgetEmployee(name: string): void {
    const employee = documentOf(employees, idOf(name))
    if (employee) applyChange({ id: employee._id, doc: employee, deleted: true }, employees)
  },
}

export const startEmployeeDataSvc = (): void =>
  pouchChangesEventHelper.initCollection({
    dbSufix: '_users',
    allConfigs: { 'org.couchdb.user:': { ...employees, pop: staysOut } },
  })

/** What employees are found by: nothing of what they log in with. */
export const employeeText = ({ roles, ...known }: Employee): string => searchTextOf(known)

/** Of whoever logs in with this name; the login name itself where nobody does any more. */
export const employeeName = (name: string): string =>
  fullName(employeeDataSvc.getEmployeeDetailsByName(name)) || name

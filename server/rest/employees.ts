/*
 * Creates, changes and deletes the employees of a shop, and tells clients what the current user
 * may do. One path serves the three changes and picks the handler by request method; update and
 * delete share find(), which loads the employee and checks permission. Rights arrive as a tree or
 * as a profile name and are stored as JSON text in the first place of roles. An employee is spread
 * over a user document, a password in the registers and open sessions, so deleting one touches all
 * three.
 */
import { addressFields } from '@/documents/person'
import { hasRight, type UserEntitlements } from '@/documents/entitlements'
import type { Employee } from '@/documents/person'
import { Refusal } from '../failures'
import { profiles } from '../permissions'
import { changePassword, checkMayBe, checkMayChange, checkNew } from './login'
import type { Handler, Handlers, RestRequest } from './request'
import { checkHasAll, isAdministrator } from './rights'

/** As the employee forms send it. */
interface Sent extends Partial<Omit<Employee, 'roles'>> {
  /**
   * The form sends the tree itself, whereas a stored employee has it as JSON text.
   */
  roles?: [UserEntitlements]
  password?: string
}

const details = ['first_name', 'last_name', ...addressFields] as const

const idOf = (name: string) => `org.couchdb.user:${name}`

/** The permission tree as JSON text. A profile brings its own, whatever tree the form had beside it. */
function rightsOf({ profile, roles }: Sent): string | undefined {
  // Without a profile and a tree the result is undefined, and stored() then keeps the rights from
  // before.
  if (!profile) return roles?.[0] && JSON.stringify(roles[0])
  // An own property is required, as names such as "constructor" are found on every plain object.
  if (!Object.hasOwn(profiles, profile)) throw new Refusal('This profile is not there')
  return JSON.stringify(profiles[profile])
}

function stored({ shop, user }: RestRequest, before: Partial<Employee>, sent: Sent): Partial<Employee> {
  // A field missing from the form keeps its stored value; one sent as null becomes an empty text.
  const texts = details.flatMap((field) => (field in sent ? [[field, String(sent[field] ?? '')]] : []))
  const rights = rightsOf(sent) ?? before.roles?.[0]
  if (!rights) throw new Refusal('Please choose what this employee may do')
  // This tests the rights that will be stored, also when they are the old ones. A change of
  // address alone therefore passes through it too.
  checkHasAll(user, JSON.parse(rights) as UserEntitlements, shop.appType)
  return {
    ...before,
    ...Object.fromEntries(texts),
    profile: sent.profile ?? '',
    roles: [rights, ...(before.roles?.slice(1) ?? [])],
  }
}

const create: Handler = async (request) => {
  const { shop, params } = request
  const sent = params as Sent
  const name = String(sent.name ?? '')
  // A missing name has become an empty text, which fails here because the pattern wants at least
  // one character.
  if (!/^[a-z0-9._\-+@]+$/.test(name))
    throw new Refusal('A username has small letters, digits and . _ - + @ only')
  // Devices keep much by the names of employees.
  if (name in {}) throw new Refusal('This username cannot be used')
  checkMayBe(request, name)
  if (await shop.users.get(idOf(name))) throw new Refusal('This username is taken')
  await shop.registers.setPassword(name, checkNew(sent.password))
  const person_id = String(shop.registers.nextNumber('employee'))
  const own = { _id: idOf(name), type: 'user' as const, name, person_id, APP_TYPE: shop.appType }
  // The form contributes details, profile and rights through stored(). Id, name and number come
  // from "own", so a person_id sent along has no effect.
  shop.users.save({ ...stored(request, {}, sent), ...own })
  return { ok: true }
}

/**
 * Existence comes before permission, so a name without a document is reported as gone.
 */
async function find(request: RestRequest): Promise<Employee> {
  const { shop, name } = request
  const employee = await shop.users.get<Employee>(idOf(name))
  if (!employee) throw new Refusal('This employee is no longer there')
  await checkMayChange(request, name)
  return employee
}

const update: Handler = async (request) => {
  const { shop, name, params } = request
  const employee = await find(request)
  const sent = params as Sent
  // The administrator's other details can change as long as the form repeats the admin profile.
  if (isAdministrator(name, shop.appType) && sent.profile !== 'adminProfile')
    throw new Refusal('Admin Role cannot be changed.')
  // An empty password field means that the old password stays.
  if (sent.password) await changePassword(request, name, sent.password)
  shop.users.save({ ...employee, ...stored(request, employee, sent) })
  return { ok: true }
}

const remove: Handler = async (request) => {
  const { shop, name } = request
  await find(request)
  if (isAdministrator(name, shop.appType)) throw new Refusal('The administrator cannot be deleted')
  // The login has to go with the document: without the next two steps the password would stay
  // registered and open sessions would run on.
  shop.users.remove(idOf(name))
  shop.registers.forgetPassword(name)
  shop.afterwards(() => shop.sessions.endAllOf(name))
  return { message: 'Employee deleted' }
}

export const employees: Handlers = {
  'employees/': (request) =>
    ({ POST: create, PUT: update, DELETE: remove, GET: () => {} })[request.method](request),

  async 'employees/getEmployeeRestApi'({ shop }) {
    const all = await shop.users.all<Employee>(idOf(''))
    return { Employees: all.map(({ person_id, first_name }) => ({ person_id, first_name })) }
  },

  'EmployeesRestApiCntrlr/getGrants4Restaurent'({ user: { rights } }) {
    // An empty text stands for a right that is not granted.
    const granted = (isGranted: boolean, name: string) => (isGranted ? name : '')
    return {
      permissionIds: {
        Reservation: granted(hasRight(rights, 'tableReservations'), 'Reservation'),
        editKot: granted(hasRight(rights, 'tables.takeOrder'), 'editKot'),
        createTable: granted(hasRight(rights, 'tables.*'), 'createTable'),
      },
    }
  },

  'EmployeesRestApiCntrlr/getEmployeeIdRestApi': ({ user }) => ({ employee_id: user.name }),
  'EmployeesRestApiCntrlr/getEmployeeGrantDetails4loyalityRestApi': ({ user: { rights } }) => ({
    loyality: hasRight(rights, 'loyality'),
  }),
}

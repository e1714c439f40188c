import { addressFields } from '@/people/emptyForNull'
import { hasRight, type UserEntitlements } from '@/documents/entitlements'
import type { Employee } from '@/documents/person'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import { profiles } from '../permissions'
import type { User } from '../sessions'
import { checkMayChange, checkNew } from './login'
import type { Handler, Handlers } from './request'

/** As the employee forms send it. */
interface Sent extends Partial<Omit<Employee, 'roles'>> {
  roles?: [UserEntitlements]
  password?: string
}

const details = ['first_name', 'last_name', ...addressFields] as const

const idOf = (name: string) => `org.couchdb.user:${name}`

const isAdministrator = (name: string, { appType }: Shop) => name === 'admin' || name === `admin_${appType}`

/** The permission tree as JSON text. A profile brings its own, whatever tree the form had beside it. */
function rightsOf({ profile, roles }: Sent): string | undefined {
  if (!profile) return roles?.[0] && JSON.stringify(roles[0])
  if (!Object.hasOwn(profiles, profile)) throw new Refusal('This profile is not there')
  return JSON.stringify(profiles[profile])
}

function stored(before: Partial<Employee>, sent: Sent): Partial<Employee> {
  const texts = details.flatMap((field) => (field in sent ? [[field, String(sent[field] ?? '')]] : []))
  const rights = rightsOf(sent)
  if (!rights && !before.roles) throw new Refusal('Please choose what this employee may do')
  return {
    ...before,
    ...Object.fromEntries(texts),
    profile: sent.profile ?? '',
    roles: [rights ?? before.roles![0]!, ...(before.roles?.slice(1) ?? [])],
  }
}

const create: Handler = async ({ shop, params }) => {
  const sent = params as Sent
  const name = String(sent.name ?? '')
  if (!/^[a-z0-9._\-+@]+$/.test(name))
    throw new Refusal('A username has small letters, digits and . _ - + @ only')
  if (await shop.users.get(idOf(name))) throw new Refusal('This username is taken')
  await shop.registers.setPassword(name, checkNew(sent.password))
  const person_id = String(shop.registers.nextNumber('employee'))
  const own = { _id: idOf(name), type: 'user' as const, name, person_id, APP_TYPE: shop.appType }
  shop.users.save({ ...stored({}, sent), ...own })
  return { ok: true }
}

async function find(shop: Shop, name: string, user: User): Promise<Employee> {
  const employee = await shop.users.get<Employee>(idOf(name))
  if (!employee) throw new Refusal('This employee is no longer there')
  checkMayChange(name, user)
  return employee
}

const update: Handler = async ({ shop, user, name, params }) => {
  const employee = await find(shop, name, user)
  const sent = params as Sent
  if (isAdministrator(name, shop) && sent.profile !== 'adminProfile')
    throw new Refusal('Admin Role cannot be changed.')
  if (sent.password) await shop.registers.setPassword(name, checkNew(sent.password))
  shop.users.save({ ...employee, ...stored(employee, sent) })
  return { ok: true }
}

const remove: Handler = async ({ shop, user, name }) => {
  await find(shop, name, user)
  if (isAdministrator(name, shop)) throw new Refusal('The administrator cannot be deleted')
  shop.users.remove(idOf(name))
  shop.registers.forgetPassword(name)
  shop.sessions.endAllOf(name)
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
    const granted = (isGranted: boolean, name: string) => (isGranted ? name : '')
    return {
      permissionIds: {
        Reservation: granted(hasRight(rights, 'tableReservations'), 'Reservation'),
        editKot: granted(hasRight(rights, 'tables.takeOrder'), 'editKot'),
        createTable: granted(hasRight(rights, 'tables'), 'createTable'),
      },
    }
  },

  'EmployeesRestApiCntrlr/getEmployeeIdRestApi': ({ user }) => ({ employee_id: user.name }),
  'EmployeesRestApiCntrlr/getEmployeeGrantDetails4loyalityRestApi': ({ user: { rights } }) => ({
    loyality: hasRight(rights, 'loyality'),
  }),
}

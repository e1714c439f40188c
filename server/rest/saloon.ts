/*
 * Stores the resources and services of a saloon and handles its appointments. Appointments are
 * suspended sales, kept under the same `suspendedSale_` keys as others, so each access is filtered
 * or checked with `isAppointment`. Setting the time of an appointment works on the session's sale
 * through `changeSale`; the other handlers work on stored documents directly.
 */
import { isAppointment, isOrder, parked } from '../carts/appointments'
import type { SuspendedSale } from '../carts/openSale'
import { openedAgain } from '../carts/suspendedSales'
import { saleState } from '../carts/saleState'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Doc } from '../storage/store'
import { transactionNumber } from '../transactionNumber'
import { amountFrom } from './amountFrom'
import type { Handler, Handlers } from './request'
import { changeSale, termsOf, type SaleWork } from './saleRequest'

/** What the shop adds to a record, and what only a deletion may say. */
const ownFields = ['_rev', '$index', '_attachments', '_deleted', 'deleted']

/**
 * Missing params give an empty record, which then fails or gets defaults in the caller.
 */
const fieldsOf = (params: unknown) =>
  Object.fromEntries(
    Object.entries((params ?? {}) as object).filter(([name]) => !ownFields.includes(name)),
  ) as Partial<Doc>

const saveResource: Handler = ({ shop, params }) => {
  const { _id = '', ...resource } = fieldsOf(params)
  // The client chooses the id of a resource, so its form is checked: no other kind of document can
  // be overwritten through this key.
  if (!/^resource_\d+$/.test(_id)) throw new Refusal('This resource has no id')
  shop.maindb.save({ ...resource, _id })
  return { message: 'Resource saved' }
}

async function findAppointment({ maindb }: Shop, id: unknown): Promise<SuspendedSale> {
  const appointment = await maindb.get<SuspendedSale>(`suspendedSale_${transactionNumber(id)}`)
  // A suspended sale that is not an appointment is refused just like one that does not exist.
  if (!appointment || !isAppointment(appointment)) throw new Refusal('This appointment is no longer open')
  return appointment
}

interface Block {
  line: number | string
  start?: string
  end?: string
  date?: string
  title?: string
  status?: string
  /** One, or all of several. */
  employee?: string
  employees?: string[]
  employeeCommission?: number | string
}

/** Puts a time on a line of the current sale, which makes a service of it. */
const setAppointment = ({ sale, params }: SaleWork<Block>) => {
  const { line: number, employeeCommission, start = '', end = '', date, title, status } = params
  // A list of employees takes precedence over a single one; with neither, the list is empty.
  const employees = params.employees ?? [params.employee].filter(Boolean)
  const line = sale.lines.find((line) => line.line === Number(number))
  if (!line) throw new Refusal('This line is no longer in the sale')
  // Missing or unreadable times parse to NaN and are refused through the negation, as are equal
  // ones.
  if (!(Date.parse(start) < Date.parse(end))) throw new Refusal('An appointment ends after it begins')
  const commission = amountFrom(employeeCommission || 0)
  // Both 0 and 100 are allowed, and an empty commission was read as 0 above.
  if (!(commission >= 0 && commission <= 100)) throw new Refusal('A commission goes up to 100 percent')
  // Written in one go after all checks, replacing any earlier appointment on the line.
  Object.assign(line, {
    ItemType: 'Service',
    appointmentData: { date, start, end, title, status, employees },
    employeeCommission: commission,
  })
}

const saveService: Handler = ({ shop, params }) => {
  const { _id = '', ...service } = fieldsOf(params)
  // Creating and updating share this handler: `service_12` is saved under that id, while a missing
  // or malformed id gets the next number.
  const id = /^service_\d+$/.test(_id) ? _id : `service_${shop.registers.nextNumber('service')}`
  shop.maindb.save({ ...service, _id: id })
  return { _id: id }
}

export const saloon: Handlers = {
  'saloon/addAppointment': saveResource,

  'saloon/getAllAppointments': async ({ shop }) =>
    (await shop.maindb.all<SuspendedSale>('suspendedSale_'))
      .filter(isAppointment)
      .map((value) => ({ value })),

  /** The bill, to look at: the session's own sale stays what it is. */
  async 'saloon/getAppointmentById'(request) {
    const { sale_id } = request.params as { sale_id?: unknown }
    const sale = openedAgain(await findAppointment(request.shop, sale_id))
    return saleState(sale, await termsOf(request, sale))
  },

  async 'saloon/updateStatus'({ shop, params }) {
    const { _id, status } = params as Partial<SuspendedSale>
    const appointment = await findAppointment(shop, _id)
    // An order's status would turn the document into something that the appointment handlers no
    // longer find.
    if (isOrder(String(status))) throw new Refusal('An appointment does not become an order')
    // Only the status comes from the request; the rest is taken from the stored document. An empty
    // status falls back to `parked`.
    shop.maindb.save({ ...appointment, status: String(status || parked) })
    return { message: 'Appointment updated' }
  },

  'saloon/setAppointmentData': changeSale(setAppointment),

  'saloon/createService': saveService,
  'saloon/updateService': saveService,
  'saloon/getAllServices': ({ shop }) => shop.maindb.all('service_'),
  'saloon/getServiceById': ({ shop, params }) =>
    shop.maindb.get(`service_${transactionNumber((params as { id?: unknown }).id)}`),
}

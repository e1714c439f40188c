import type { SavedAppointment } from '@/documents/appointment'
import type { SaleState } from '@/documents/openSale'
import type { StoredDocument } from '@/documents/storedDocument'
import { endpoint, endpointWithReply, restClient } from './restClient'
import type { SaleReply } from './salesServerApis'

/** A chair or a room. */
export interface SalonResource extends StoredDocument {
  name?: string
}

/** A time for a line of the open sale. */
export interface AppointmentBlock {
  line: number
  start: Date
  end: Date
  /** Login names; the first one stands alone as well, for servers that know of no others. */
  employee?: string
  employees: string[]
  /** Percent of the line's value. */
  employeeCommission: number
}

/** The server's names are older than what they do: resources are posted as appointments. */
export const saloonServerApis = restClient('error', {
  addAppointment: endpoint<SalonResource>('POST', 'saloon/addAppointment', {
    // Its id is a time.
    once: ({ name }, form) => [form, name],
  }),
  updateAppointment: endpoint<SalonResource>('PUT', 'saloon/addAppointment', { once: 'form' }),
  /** The bill of an appointment, to look at: the open sale stays what it is. */
  getAppointmentById: endpoint<{ sale_id: string }, SaleState>('POST', 'saloon/getAppointmentById', {
    isRepeatable: true,
  }),
  getAllAppointments: endpoint<void, { value: SavedAppointment }[]>('GET', 'saloon/getAllAppointments'),
  updateStatus: endpoint<SavedAppointment>('PUT', 'saloon/updateStatus'),
  setAppointmentData: endpoint<AppointmentBlock, SaleReply>('POST', 'saloon/setAppointmentData', {
    once: 'cart',
  }),
})

/** The treatments that a salon offers. */
export const servicesServerApis = restClient('reply', {
  postServicesApi: endpointWithReply<object>('POST', 'saloon/createService', { once: 'form' }),
  updateServicesApi: endpointWithReply<object>('PUT', 'saloon/updateService'),
  getAllServicesApi: endpointWithReply('GET', 'saloon/getAllServices'),
  getServicesByIdApi: endpointWithReply<{ id: string }>('GET', 'saloon/getServiceById'),
})

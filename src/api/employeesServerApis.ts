import type { UserEntitlements } from '@/documents/entitlements'
import type { Employee } from '@/documents/person'
import { endpoint, endpointWithReply, restClient } from './restClient'

/** As forms send it: the permission tree whole, and a password where it is new. */
export interface EmployeeRecord extends Partial<Omit<Employee, 'roles'>> {
  name: string
  roles: [UserEntitlements]
  password?: string
  password_again?: string
}

interface Grants {
  permissionIds: { Reservation?: string; editKot?: string; createTable?: string }
}

const nameOf = ({ name }: { name: string }) => name

export const employeesServerApis = restClient('message', {
  /** Refused when `ok` is false. */
  createEmployeeApi: endpoint<EmployeeRecord, { ok?: boolean }>('POST', 'employees/', { once: 'form' }),
  updateEmployeeApi: endpoint<EmployeeRecord, { ok?: boolean }>('PUT', 'employees/', { nameOf }),
  deleteEmployeeApi: endpointWithReply<string, { message?: string }>('DELETE', 'employees/', {
    nameOf: (name: string) => name,
  }),
  grants4employeeApi: endpoint<void, Grants>('GET', 'EmployeesRestApiCntrlr/getGrants4Restaurent', {
    rejectsWith: 'text',
  }),
  getEmployeeId: endpoint('GET', 'EmployeesRestApiCntrlr/getEmployeeIdRestApi', { rejectsWith: 'text' }),
})

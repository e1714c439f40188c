import { fullName } from '@/documents/person'
import { employeeDataSvc } from './employeeDataSvc'

/** Of whoever logs in with this name; the login name itself where nobody does any more. */
export const employeeName = (name: string): string =>
  fullName(employeeDataSvc.getEmployeeDetailsByName(name)) || name

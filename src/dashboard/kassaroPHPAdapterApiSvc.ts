import { customerDataSvc } from '@/people/customerDataSvc'
import { employeeDataSvc } from '@/people/employeeDataSvc'
import { dateRanges } from '@/reports/dateRanges'

/** What a report can be asked for is read from this phone's own copies: the shop server is out of reach. */
export const kassaroPHPAdapterApiSvc = {
  getDateRangeApi: dateRanges,
  getCustomersApi: customerDataSvc.getCustomersByName,
  getEmployeeApi: employeeDataSvc.getEmployeesByName,
}

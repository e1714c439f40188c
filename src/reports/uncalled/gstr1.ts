import { reportsServerApis } from '@/api/reportsServerApis'

/** The tax return of outward supplies, worked out by the shop server. */
export const gstr1 = { getResult: reportsServerApis.getGstReportApi }

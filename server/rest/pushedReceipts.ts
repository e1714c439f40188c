import type { PrintJobs } from '@/receipts/records'
import type { RestRequest } from './request'

/** A phone's receipts come out of the printer of the server's machine; desktops print their own. */
export function printForPhone<Job extends Exclude<keyof PrintJobs, 'printKotReceipt'>>(
  { shop, session }: RestRequest,
  job: Job,
  receipt: PrintJobs[Job],
): void {
  if (session.clientType === 'MobileApp' && receipt.print_after_sale) shop.push(job, receipt)
}

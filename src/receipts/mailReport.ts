import { commonServerApis } from '@/api/commonServerApis'
import { mailSender } from './mailSender'

interface ReportMail {
  email: string
  subject: string
  data: object
  /** What the report is called, and its period. */
  reportParams?: { start: unknown; end: unknown; title: unknown }
}

/** Mail servers' refusals come as JSON inside the message. */
function reasonOf(failure: unknown): string {
  const { message = 'The email was not sent' } =
    (failure as { error?: { message?: string } } | undefined)?.error ?? {}
  try {
    return (JSON.parse(message) as { error: { message: string } }).error.message
  } catch {
    return message
  }
}

/** Sends figures by the shop's own mail. Rejects with the reason, for the user. */
export async function mailReport({ reportParams, ...mail }: ReportMail): Promise<void> {
  const params = reportParams ?? { start: undefined, end: undefined, title: undefined }
  const request = { ...mail, type: 'reports', ownerInfo: mailSender(), reportParams: params }
  const { data } = await commonServerApis.sendEmailApi(request).catch((failure) => {
    throw reasonOf(failure)
  })
  if (data.rejected.length) throw `${data.rejected.join(', ')} was not accepted`
}

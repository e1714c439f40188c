import type { EmailRequest } from '@/api/commonServerApis'
import { rootState } from '@/state/rootState'

/** The shop as the sender of its mails. The password of its mailbox goes to the shop server, which signs in with it. */
export function mailSender(): EmailRequest['ownerInfo'] {
  const { ownersInfo, locationName } = rootState.mergedConfigurationsData!
  const { company, website, fax, phone, email, address, emailPassword } = ownersInfo
  return {
    name: company,
    website,
    fax,
    location: locationName.value,
    phone,
    email,
    address,
    password: emailPassword,
  }
}

import { servicesServerApis } from '@/api/saloonServerApis'

/** Failures resolve, too: callers look at the status of the reply. */
const settled = <Reply>(reply: Promise<Reply>): Promise<Reply> => reply.catch((failed: Reply) => failed)

/** What a salon does, as records of their own. */
export const servicesDataSvc = {
  createService: (service: object) => settled(servicesServerApis.postServicesApi(service)),
  updateService: (service: object) => settled(servicesServerApis.updateServicesApi(service)),
  getAllService: () => settled(servicesServerApis.getAllServicesApi()),
  getServiceById: (id: string) => settled(servicesServerApis.getServicesByIdApi({ id })),
}

import { shallowRef } from 'vue'
import { inBackground } from '@/api/inBackground'
import { saloonServerApis, type SalonResource } from '@/api/saloonServerApis'
import { applyChange, createLiveCollection, emptyCollection } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { SavedAppointment } from '@/documents/appointment'
import { lastOnly } from '@/frame/inTurn'
import { loggerSvc } from '@/logging/loggerSvc'

const resources = createLiveCollection<SalonResource>()

/** Undefined until a calendar asks for them: most shops have none. */
const appointments = shallowRef<SavedAppointment[]>()

const quietTime = 300
let timer: ReturnType<typeof setTimeout> | undefined
const asked = lastOnly()

/** The salon's chairs, and what is booked on them. */
export const appointmentDataSvc = {
  getAllResource: () => resources.collection,
  getAllOpenAppointment: () => appointments.value ?? [],
  getOpenAppointmentById: (id: string) => appointments.value?.find(({ _id }) => _id === id),

  /** A failure leaves what was known. */
  async loadAppointments(): Promise<void> {
    const isLast = asked()
    try {
      const rows = await inBackground(() => saloonServerApis.getAllAppointments())
      if (isLast()) appointments.value = rows.map(({ value }) => value)
    } catch (error) {
      loggerSvc.error(error)
    }
  },
}

/** Another till booked something. The server answers for all appointments at once, so a burst asks once. */
function appointmentsChanged(): void {
  if (!appointments.value) return
  clearTimeout(timer)
  timer = setTimeout(() => void appointmentDataSvc.loadAppointments(), quietTime)
}

export function startAppointmentDataSvc(): void {
  pouchChangesEventHelper.listenToPouchDbChangesEvents<SalonResource>({
    dbSufix: 'maindb',
    view: 'all_saloon_data/all_resources',
    handlePouchChangesEvent: (change) => applyChange(change, resources),
    forgetDocuments: () => emptyCollection(resources),
  })
  pouchChangesEventHelper.listenToPouchDbChangesEvents2({
    dbSufix: 'maindb',
    docType: 'suspendedSale',
    handlePouchChangesEvent: appointmentsChanged,
    forgetDocuments() {
      clearTimeout(timer)
      appointments.value = undefined
    },
  })
}

/*
 * Adds to a screen the list of resources and the dialog that creates one. `showModel` opens it
 * with an empty name, and `AddResourceData` sends the filled form to the server and closes the
 * dialog afterwards.
 */
import { saloonServerApis } from '@/api/saloonServerApis'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { appointmentDataSvc } from './appointmentDataSvc'

/** The salon's chairs and rooms. With the first one a shop is a salon: its menu shows the calendar. */
export function installResourceForm<S extends RootState & CommonToolkit>(screen: S) {
  const dialog = screenDialog(() => import('@/screens/Saloon/resourceAdd.vue'), screen)
  const scope = install(screen, {
    resources: appointmentDataSvc.getAllResource(),
    ResourceStruct: { name: '' },

    showModel(): void {
      scope.ResourceStruct = { name: '' }
      void dialog.open()
    },
    async AddResourceData(resource: { name: string }): Promise<void> {
      // A second click while the first request is under way would store the resource twice, as
      // each call makes its own `_id` from the current time.
      if (scope.elementAddCall) return
      scope.elementAddCall = true
      // Taken before the request, because it has to remember what was in front when the user
      // submitted.
      const isInFront = stillInFront()
      try {
        await saloonServerApis.addAppointment({ ...resource, _id: `resource_${Date.now()}` })
        scope.elementAddCall = false
        if (isInFront()) scope.closeResourceModel()
      } catch (error) {
        scope.handleError(error)
      }
    },
    closeResourceModel: () => void dialog.close(),
  })
  return scope
}

import type { SaveReply } from '@/api/customersServerApis'
import { messageOf } from '@/frame/writing/errorMessage'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { stillInFront } from '@/frame/dialogs/modals'

export const messageDuration = 2000

/** A screen that says what became of the last save. */
export interface SavingScreen extends CommonToolkit {
  saveResultMsg: string
}

/**
 * One at a time: a second tap would create somebody twice. True when the server took it. `closeForm` is called unless
 * another form is in front by then.
 */
export async function savePerson(
  screen: SavingScreen,
  save: () => Promise<SaveReply>,
  closeForm: () => unknown,
): Promise<boolean> {
  if (screen.elementAddCall) return false
  screen.elementAddCall = true
  const isInFront = stillInFront()
  try {
    const { message, error } = await save()
    if (error || !message) {
      screen.resposePopup(messageOf(error))
      return false
    }
    if (isInFront()) closeForm()
    screen.showFlashMessage(JSON.stringify(message), messageDuration, 'saveResultMsg')
    return true
  } catch (error) {
    screen.handleError(error)
    return false
  } finally {
    screen.elementAddCall = false
  }
}

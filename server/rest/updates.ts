import { Refusal } from '../failures'
import type { Handlers } from './request'

export const serverVersion = '1.1.1'

/** The practice server changes with its source code, so it never offers an update of itself. */
export const updates: Handlers = {
  'kassaroUpdate/isUpdateAvailable': () => ({
    available: false,
    myself: 'Practice shop server',
    currentServerVersion: serverVersion,
  }),
  'kassaroUpdate/installUpdate'() {
    throw new Refusal('There is no update to install')
  },
}

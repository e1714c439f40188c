import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { keptDialogs, type KeptDialogs } from './dialogs/keptDialogs'
import { showForAWhile } from './dialogs/passingText'
import { screenPopups, type ScreenPopups } from './dialogs/screenPopups'
import { searchText, type SearchText } from './finding/searchText'

interface SmallTools {
  searchText: SearchText
  decimalsLimit: number
  phoneNoRestrictLim: number
  cleanSearchBox(): void
  /** For callers to come: a person's dates as the server keeps them. */
  dateConvertion<P extends PersonDates>(person: P): P
  showFlashMessage(message: string, duration: number, field: string): void
}

/** What every screen can do: questions, error messages, dialogs and small record operations. */
export interface CommonToolkit extends ScreenPopups, KeptDialogs, SmallTools {}

interface PersonDates {
  anniversary?: string | Date | null
  customer_since?: string | Date | null
  birth_date?: string | Date | null
}

const personDates = ['anniversary', 'customer_since', 'birth_date'] as const

/** Installed first on every screen scope; what a later installer or the screen defines under the same name wins. */
export function installCommonToolkit<S extends RootState>(scope: S): S & CommonToolkit {
  const self = scope as S & CommonToolkit
  searchText.searchObj.searchField = ''

  const tools: SmallTools = {
    searchText,
    decimalsLimit: 2,
    phoneNoRestrictLim: 15,

    cleanSearchBox() {
      self.searchText.searchObj.searchField = ''
    },

    dateConvertion(person) {
      for (const field of personDates) {
        const value = person[field]
        if (value) person[field] = new Date(value)
      }
      return person
    },

    showFlashMessage: (message, duration, field) =>
      showForAWhile(self as object as Record<string, string>, field, message, duration),
  }
  return install(install(install(scope, screenPopups(self)), keptDialogs(self)), tools)
}

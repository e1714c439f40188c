import { onScopeDispose } from 'vue'
import type { Customer, Person, Supplier } from '@/documents/person'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { showPopup } from '@/frame/dialogs/popups'
import { go, goFromHere, stateParams } from '@/frame/navigation/navigation'
import type { StateName } from '@/frame/navigation/navigationStates'
import { APPCONFIG } from '@/platform/APPCONFIG'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'

/** A register is opened to have somebody chosen: the screen that asks says what becomes of them. */
export interface PersonPick<Someone> {
  /** What the button beside each person says. */
  text: string
  /**
   * What it rejects with is shown, and the register stays open; so it does after false, which has spoken for itself.
   * Without it the screen that follows does everything with whom it finds in `picked`.
   */
  take?(person: Someone): unknown
  /** The screen that follows. */
  backTo: StateName
}

declare module '@/frame/navigation/navigation' {
  interface StateParams {
    pick?: PersonPick<Person>
    /** Who was chosen for the screen that opens. */
    picked?: Person
  }
}

/** `from` is where back leads when nobody is picked, where that is another screen than the one that follows. */
export const pickCustomer = (pick: PersonPick<Customer>, from?: StateName) =>
  go('app.customers', { pick, from })
export const pickSupplier = (pick: PersonPick<Supplier>, from?: StateName) =>
  go('app.suppliers', { pick, from })

/** `take` for a customer who is to collect loyalty points: whoever takes one that does not is told, and may choose again. */
export const withLoyaltyCheck =
  (take: (customer: Customer) => unknown) =>
  async (customer: Customer): Promise<boolean> => {
    if ((await take(customer)) === false) return false
    if (Number(customer.loyalty) === 1) return true
    return !!(await showPopup({ title: 'Customer Not Eligible For Loyalty', text: 'Not Eligible' }))
  }

/** The register's side: the button for each person, and the way back. */
export function installPicks<Someone extends Person, S extends RootState & CommonToolkit>(screen: S) {
  const { pick, from } = stateParams() as { pick?: PersonPick<Someone>; from?: StateName }
  const home = (byDevice?: boolean) =>
    byDevice && APPCONFIG.appName === 'crm' ? 'app.promo' : 'app.permitted_modules'
  let isLeft = false
  onScopeDispose(() => (isLeft = true))
  rootState.goBack = (byDevice) => go(from ?? pick?.backTo ?? home(byDevice))

  return install(screen, {
    pickText: pick?.text,
    async pickPerson(person: Someone): Promise<void> {
      if (!pick || isLeft) return
      const go = goFromHere()
      try {
        if ((await pick.take?.(person)) !== false) await go(pick.backTo, { picked: person })
      } catch (error) {
        screen.handleError(error)
      }
    },
  })
}

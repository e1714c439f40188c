/*
 * Drives the screen on which loyalty cards are listed, created, edited, deleted and found by a
 * scan. A new card takes a detour: the form is kept in `begun`, the customer picker leads away and
 * back, and the controller, run again, reopens the form with the holder and the kept entries.
 * Changes go to the server through `loyalityDataSvc`, and cards shown in the dialogs are copies of
 * the listed ones.
 */
import { fullName, type Person } from '@/documents/person'
import type { LoyaltyCard } from '@/documents/loyalty'
import { installCommonToolkit } from '@/frame/commonToolkit'
import { stateParams } from '@/frame/navigation/navigation'
import { showPopup } from '@/frame/dialogs/popups'
import { onScan, refuseScan } from '@/frame/keys/scans'
import { stillInFront } from '@/frame/dialogs/modals'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { pickCustomer } from '@/people/picks'
import { messageDuration, savePerson } from '@/people/savePerson'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { isAsOpened } from '../saveRecord'
import { loyalityDataSvc } from './loyaltyCardsDataSvc'

export type CustomersLoyalityScope = ReturnType<typeof customersLoyalityCntrlr>

/**
 * Without an `_id` the card is new; saving goes by that to choose which dialog to close.
 */
type Card = Omit<LoyaltyCard, '_id'> & Partial<Pick<LoyaltyCard, '_id'>>

/** A new card, while its holder is chosen from the register. */
let begun: Card | undefined

/** The next one after the highest. */
function nextNumber(): string {
  // Numbers that are not safe integers, such as "A12", which becomes NaN, are left out, since a
  // single NaN would make the whole maximum NaN. Without a usable number the result is 1001; cards
  // 1004 and 1010 give 1011.
  const numbers = loyalityDataSvc
    .getallcustomersLoyality()
    .map(({ customersLoyality_number }) => Number(customersLoyality_number))
  return String(Math.max(1000, ...numbers.filter(Number.isSafeInteger)) + 1)
}

/** The loyalty cards, each with money on it. */
export function customersLoyalityCntrlr(screen: RootState) {
  const scope = install(installCommonToolkit(screen), {
    search: '',
    saveResultMsg: '',
    CustDelMsg: '',
    GiftStruct: loyalityDataSvc.customersLoyalityDataStructure() as Card,
    customer_name: '',
    mycustomersLoyality: loyalityDataSvc.customersLoyalityDataStructure() as Card,
    showGiftedit: false,

    get cards() {
      return loyalityDataSvc.getallcustomersLoyality()
    },

    opencustomersLoyality(): Promise<void> {
      // Kept outside the scope, so that it outlives this run of the controller while the picker is
      // shown.
      begun = { ...scope.GiftStruct }
      return pickCustomer({ text: 'Add to Loyalty', backTo: 'app.customersLoyality' })
    },

    addNewcustomersLoyality(holder?: Person, typed?: Card): void {
      // The holder comes after `typed`, so the person just picked replaces whatever `person_id`
      // the kept form had; without a holder it is empty.
      scope.GiftStruct = {
        ...loyalityDataSvc.customersLoyalityDataStructure(),
        customersLoyality_number: nextNumber(),
        ...typed,
        person_id: holder?.person_id ?? '',
      }
      scope.customer_name = holder ? fullName(holder) : ''
      void newCard.open()
    },
    closeNewGift: (): Promise<void> => newCard.close(),

    showcustomersLoyalityDetails(card: LoyaltyCard): void {
      // A copy, so that typing in the dialog does not alter the listed card.
      scope.mycustomersLoyality = { ...card }
      scope.showGiftedit = false
      void details.open()
    },
    closecustomersLoyalityDetails: (): Promise<void> => details.close(),
    showGifteditScreen(isEditing: boolean): void {
      scope.showGiftedit = isEditing
    },

    async createOrUpdateCustomersLoyality(card: Card): Promise<void> {
      // The till may have taken money off it since the form was opened.
      if (!isAsOpened(card, loyalityDataSvc.getItemCollectionItemById(card._id))) return
      // A field for numbers gives a number.
      const sent = { ...card, value: String(card.value) } as LoyaltyCard
      const { close } = card._id ? details : newCard
      await savePerson(scope, () => loyalityDataSvc.createOrUpdateCustomersLoyality(sent), close)
    },

    async showconfirm(customersLoyality_id: string): Promise<void> {
      const question = 'Are you sure you want to delete this GiftCrads?'
      if (await showPopup({ title: 'DELETE', text: question }))
        await scope.deletecustomersLoyality(customersLoyality_id)
    },
    async deletecustomersLoyality(customersLoyality_id: string): Promise<void> {
      // Taken before the request, so that afterwards it can tell whether something else has come
      // to the front; the details are closed only if nothing has.
      const isInFront = stillInFront()
      try {
        const { message } = await loyalityDataSvc.deletecustomersLoyality(customersLoyality_id)
        scope.showFlashMessage(JSON.stringify(message), messageDuration, 'CustDelMsg')
        if (isInFront()) await details.close()
      } catch (error) {
        scope.handleError(error)
      }
    },
  })
  // Both dialogs need the finished scope, so they come after it; the methods above use them only
  // when called.
  const newCard = screenDialog(() => import('@/screens/LoyaltyCards/newLoyaltyCard.vue'), scope)
  const details = screenDialog(() => import('@/screens/LoyaltyCards/loyaltyCardDetails.vue'), scope)

  onScan((code) => {
    // Compared as text: a scan of "01001" does not find card "1001".
    const card = scope.cards.find(({ customersLoyality_number }) => customersLoyality_number === code)
    if (card) scope.showcustomersLoyalityDetails(card)
    else refuseScan(code, 'no card has this number')
  })

  const { picked } = stateParams()
  if (picked) scope.addNewcustomersLoyality(picked, begun)
  // Emptied on each run, picked or not, so that entries from an abandoned pick do not turn up in a
  // later card.
  begun = undefined
  return scope
}

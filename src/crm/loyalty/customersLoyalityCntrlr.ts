/*
 * Runs the loyalty card screen: listing, adding, changing, deleting and finding cards by scan. Two
 * dialogs share the scope, `newCard` working on `GiftStruct` and `details` on
 * `mycustomersLoyality`. Both hold objects of their own, which reach the stored cards only through
 * `createOrUpdateCustomersLoyality`. A customer for a new card is picked on another screen and
 * comes back through the state parameters, which opens the form at once.
 */
import { fullName, type Person } from '@/documents/person'
import type { LoyaltyCard } from '@/documents/loyalty'
import { installCommonToolkit } from '@/frame/commonControllerValidationSvc'
import { stateParams } from '@/frame/navigation/navigation'
import { popupButtons, showPopup } from '@/frame/dialogs/popups'
import { onScan, refuseScan } from '@/frame/keys/scans'
import { screenDialog } from '@/frame/dialogs/screenDialog'
import { pickCustomer } from '@/people/picks'
import { messageDuration, savePerson } from '@/people/savePerson'
import type { RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { isAsOpened } from '../saveRecord'
import { loyalityDataSvc } from './loyalityDataSvc'

export type CustomersLoyalityScope = ReturnType<typeof customersLoyalityCntrlr>

/**
 * A card that was never saved has no `_id` yet, so the same type serves both dialogs.
 */
type Card = Omit<LoyaltyCard, '_id'> & Partial<Pick<LoyaltyCard, '_id'>>

/** The next one after the highest. */
function nextNumber(): string {
  const numbers = loyalityDataSvc
    .getallcustomersLoyality()
    .map(({ customersLoyality_number }) => Number(customersLoyality_number))
  // Numbers that are not whole, or too large to be exact, are passed over: "1004", "A7" and "12.5"
  // give "1005". The 1000 makes the first card "1001", also when there are none.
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

    opencustomersLoyality: (): Promise<void> =>
      pickCustomer({ text: 'Add to Loyalty', backTo: 'app.customersLoyality' }),

    addNewcustomersLoyality(holder?: Person): void {
      // Starts from a new structure each time, so nothing from an earlier card remains. Without a
      // holder the card gets an empty `person_id`.
      scope.GiftStruct = {
        ...loyalityDataSvc.customersLoyalityDataStructure(),
        person_id: holder?.person_id ?? '',
        customersLoyality_number: nextNumber(),
      }
      scope.customer_name = holder ? fullName(holder) : ''
      void newCard.open()
    },
    closeNewGift: (): Promise<void> => newCard.close(),

    showcustomersLoyalityDetails(card: LoyaltyCard): void {
      // A copy, so that typing in the dialog does not change the card in the list before it is
      // saved.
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
      // The dialogs are closed in the callback handed to `savePerson`, not straight after the
      // call.
      await savePerson(
        scope,
        () => loyalityDataSvc.createOrUpdateCustomersLoyality(sent),
        () => {
          // Compared by identity: if another card was put into the dialog while this one was being
          // saved, that dialog stays open.
          if (card === scope.GiftStruct) void newCard.close()
          if (card === scope.mycustomersLoyality) void details.close()
        },
      )
    },

    async showconfirm(customersLoyality_id: string): Promise<void> {
      const question = 'Are you sure you want to delete this GiftCrads?'
      if (await showPopup('DELETE', question, popupButtons.cancelOrOk))
        await scope.deletecustomersLoyality(customersLoyality_id)
    },
    // Deletes without asking; `showconfirm` is the way in that asks first.
    async deletecustomersLoyality(customersLoyality_id: string): Promise<void> {
      try {
        const { message } = await loyalityDataSvc.deletecustomersLoyality(customersLoyality_id)
        scope.showFlashMessage(JSON.stringify(message), messageDuration, 'CustDelMsg')
        // Closes the details only if they show the deleted card, as a different one may be open.
        if (scope.mycustomersLoyality.customersLoyality_id === customersLoyality_id) await details.close()
      } catch (error) {
        scope.handleError(error)
      }
    },
  })
  // The dialogs need the finished scope, so they are made after it. The methods above use them
  // only when called, by which time both exist.
  const newCard = screenDialog(() => import('@/screens/Loyality/newCustomerLoyality.vue'), scope)
  const details = screenDialog(() => import('@/screens/Loyality/customersLoyalityDetails.vue'), scope)

  // Matches the scanned code as text against the whole card number, so "01005" does not find
  // "1005".
  onScan((code) => {
    const card = scope.cards.find(({ customersLoyality_number }) => customersLoyality_number === code)
    if (card) scope.showcustomersLoyalityDetails(card)
    else refuseScan(code, 'no card has this number')
  })

  const { picked } = stateParams()
  // Has to stay below the dialogs: `addNewcustomersLoyality` opens `newCard`, and using that
  // constant before its declaration has run would throw.
  if (picked) scope.addNewcustomersLoyality(picked)
  return scope
}

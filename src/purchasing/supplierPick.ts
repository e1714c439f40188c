import { supplierServerApis } from '@/api/supplierServerApis'
import { pickSupplier } from '@/people/picks'
import { bold, creditKinds, pickRefusal } from '@/credit/creditRules'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { isOnCredit } from '@/sharedRules/debts'
import { rootState } from '@/state/rootState'
import { receivingDataSvc, type CurrentPurchase } from './receivingDataSvc'

const side = creditKinds.purchase

/**
 * Whom the open purchase is from: chosen from the purchase itself or from the list of what is to be ordered, which asks
 * whether that is meant.
 */
export async function pickSupplierOfPurchase(
  screen: CommonToolkit,
  isMeant: (purchase: CurrentPurchase) => Promise<boolean> = async () => true,
): Promise<void> {
  const { receiveData: purchase } = receivingDataSvc.getReceivingsCartDataStruct()
  if (isOnCredit(purchase.payments, side.type))
    return screen.showAlert({ title: bold('Message'), text: side.keepsPerson })
  if (!(await isMeant(purchase))) return
  const isPaying = rootState.currentState === 'app.recpayment'
  void pickSupplier({
    text: 'Add Supplier',
    backTo: rootState.currentState!,
    async take(supplier) {
      if (rootState.g_purchasePaymentType === side.type && !supplier.allow_credit) {
        if (isPaying) {
          screen.showError({ title: 'ERROR', text: pickRefusal('Purchase on Credit', supplier) })
          return false
        }
        // Chosen earlier, and given up.
        delete rootState.g_purchasePaymentType
      }
      const choose = () => supplierServerApis.addSupplier2RecApi({ supplier_id: supplier.person_id })
      return receivingDataSvc.inTurn(choose).then(() => true)
    },
  })
}

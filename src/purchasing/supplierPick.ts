import { supplierServerApis } from '@/api/supplierServerApis'
import { pickSupplier } from '@/people/picks'
import { creditKinds, pickRefusal } from '@/credit/creditRules'
import { rootState } from '@/state/rootState'

/** Whom the open purchase is from: chosen from the purchase itself or from the list of what is to be ordered. */
export const pickSupplierOfPurchase = (refuse: (text: string) => void): void =>
  void pickSupplier({
    text: 'Add Supplier',
    backTo: rootState.currentState!,
    async take(supplier) {
      if (rootState.g_purchasePaymentType === creditKinds.purchase.type && !supplier.allow_credit) {
        refuse(pickRefusal('Purchase on Credit', supplier))
        return false
      }
      return supplierServerApis.addSupplier2RecApi({ supplier_id: supplier.person_id }).then(() => true)
    },
  })

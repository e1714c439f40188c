import { salesServerApis } from '@/api/salesServerApis'
import { printHelperSvc } from '@/printing/printHelperSvc'
import type { SaleScreen } from '../saleScreen'

/** A petrol pump sells without a cart: its record is the whole sale, and has a receipt of its own. */
export interface FuelSale {
  /** The last sale of fuel, while its receipt can be printed again. */
  fuelData?: object

  /** A pump's sale, paid in cash. */
  quickPayForfuel(fuel: object): void
  reprintFuelReceipt(): void
}

export const fuelSale = (scope: SaleScreen & FuelSale): FuelSale => ({
  fuelData: undefined,

  quickPayForfuel(fuel) {
    scope.fuelData = fuel
    void scope.changeSale(
      () => salesServerApis.completeSaleApi(fuel),
      () => {
        void scope.createReceiptModalInstance()
        scope.reprintFuelReceipt()
      },
    )
  },

  reprintFuelReceipt() {
    if (scope.fuelData) printHelperSvc.printFuelReceipt(scope.fuelData)
  },
})

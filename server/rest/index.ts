import { applicationSettings } from './applicationSettings'
import { autoReports } from './autoReports'
import { backUpAndRestore } from './backUpAndRestore'
import { campaigns } from './campaigns'
import { common } from './common'
import { creditPayments } from './creditPayments'
import { customers } from './customers'
import { demoApp } from './demoApp'
import { employees } from './employees'
import { expenses } from './expenses'
import { feedback } from './feedback'
import { globalConfigs } from './globalConfigs'
import { hotel } from './hotel'
import { itemFiles } from './itemFiles'
import { items } from './items'
import { kits } from './kits'
import { login } from './login'
import { loyalty } from './loyalty'
import { lowStock } from './lowStock'
import { messageTemplates } from './messageTemplates'
import { openOrders } from './openOrders'
import { production } from './production'
import { purchases } from './purchases'
import type { Handlers } from './request'
import { reportFiles } from './reportFiles'
import { reports } from './reports'
import { returns } from './returns'
import { saloon } from './saloon'
import { stock } from './stock'
import { storedPurchases } from './storedPurchases'
import { storedSales } from './storedSales'
import { suppliers } from './suppliers'
import { suspendedSales } from './suspendedSales'
import { tableOrders } from './tableOrders'
import { tableReservations } from './tableReservations'
import { tables } from './tables'
import { tally } from './tally'
import { till } from './till'
import { units } from './units'
import { updates } from './updates'
import { visits } from './visits'

/** What the shop can do so far. A new module is a file beside this one and a name here. */
export const handlers: Handlers = {
  ...applicationSettings,
  ...autoReports,
  ...backUpAndRestore,
  ...campaigns,
  ...common,
  ...creditPayments,
  ...customers,
  ...demoApp,
  ...employees,
  ...expenses,
  ...feedback,
  ...globalConfigs,
  ...hotel,
  ...itemFiles,
  ...items,
  ...kits,
  ...login,
  ...loyalty,
  ...lowStock,
  ...messageTemplates,
  ...openOrders,
  ...production,
  ...purchases,
  ...reportFiles,
  ...reports,
  ...returns,
  ...saloon,
  ...stock,
  ...storedPurchases,
  ...storedSales,
  ...suppliers,
  ...suspendedSales,
  ...tableOrders,
  ...tableReservations,
  ...tables,
  ...tally,
  ...till,
  ...units,
  ...updates,
  ...visits,
}

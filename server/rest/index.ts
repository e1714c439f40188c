import { applicationSettings } from './applicationSettings'
import { backUpAndRestore } from './backUpAndRestore'
import { common } from './common'
import { customers } from './customers'
import { demoApp } from './demoApp'
import { expenses } from './expenses'
import { globalConfigs } from './globalConfigs'
import { items } from './items'
import { kits } from './kits'
import { login } from './login'
import { production } from './production'
import type { Handlers } from './request'
import { returns } from './returns'
import { stock } from './stock'
import { storedSales } from './storedSales'
import { suppliers } from './suppliers'
import { suspendedSales } from './suspendedSales'
import { till } from './till'
import { units } from './units'
import { updates } from './updates'

/** What the shop can do so far. A new module is a file beside this one and a name here. */
export const handlers: Handlers = {
  ...applicationSettings,
  ...backUpAndRestore,
  ...common,
  ...customers,
  ...demoApp,
  ...expenses,
  ...globalConfigs,
  ...items,
  ...kits,
  ...login,
  ...production,
  ...returns,
  ...stock,
  ...storedSales,
  ...suppliers,
  ...suspendedSales,
  ...till,
  ...units,
  ...updates,
}

import { applicationSettings } from './applicationSettings'
import { backUpAndRestore } from './backUpAndRestore'
import { common } from './common'
import { demoApp } from './demoApp'
import { expenses } from './expenses'
import { globalConfigs } from './globalConfigs'
import { items } from './items'
import { login } from './login'
import type { Handlers } from './request'
import { updates } from './updates'

/** What the shop can do so far. A new module is a file beside this one and a name here. */
export const handlers: Handlers = {
  ...applicationSettings,
  ...backUpAndRestore,
  ...common,
  ...demoApp,
  ...expenses,
  ...globalConfigs,
  ...items,
  ...login,
  ...updates,
}

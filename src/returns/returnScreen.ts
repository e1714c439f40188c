import type { CommonToolkit } from '@/frame/commonToolkit'
import type { RootState } from '@/state/rootState'
import type { ReturnKind } from './returnKinds'
import type { ReturnRecord } from './salesReturnsDataSvc'

/** The view model of the screens on which goods come back or go back. Files beside this one add their members. */
export interface ReturnScreen extends RootState, CommonToolkit {
  returnKind: ReturnKind
  /** The return in progress; it outlives the screen. */
  returnObj: ReturnRecord
}

import type { CommonToolkit } from '@/frame/commonToolkit'
import type { RootState } from '@/state/rootState'

/** Each file adds what it installs. */
export interface ReservationScreen extends RootState, CommonToolkit {}

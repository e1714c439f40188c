import { rootState } from '@/state/rootState'
import type { InvoiceSeries } from './returnKinds'

/** The series of invoice numbers, the default one first, and the one in which new bills are numbered. */
export function configuredSeries(): { current: number; all: InvoiceSeries[] } {
  const { invoiceCurrentCheckpoint, invoiceDefaultCheckpoint, invoiceCheckpointValue } =
    rootState.mergedConfigurationsData ?? {}
  const first = { ...invoiceDefaultCheckpoint, value: invoiceDefaultCheckpoint?.value ?? 1 }
  return { current: Number(invoiceCurrentCheckpoint ?? 1), all: [first, ...(invoiceCheckpointValue ?? [])] }
}

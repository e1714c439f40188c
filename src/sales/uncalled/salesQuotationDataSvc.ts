/*
 * Offers the open quotations from openDocuments, together with a module-wide store that passes one
 * quotation between screens.
 */
import { openDocuments } from './openDocuments'

/**
 * A getter gives out the very object that was set, not a copy, so changes to it are seen by every
 * holder.
 */
const handOver: { bSQutation?: boolean; sqData?: unknown; isEdit?: boolean } = {}

/** The open quotations, and what one screen leaves for the next. */
export const salesQuotationDataSvc = {
  ...openDocuments('sq', {
    closed: ['completed', 'C2SO', 'C2Sales'],
    date: 'nxtCDate',
    dateText: 'nxtCDateStr',
  }),

  setIsSQ: (isQuotation: boolean) => void (handOver.bSQutation = isQuotation),
  getIsSQ: () => handOver.bSQutation,
  setSQData: (quotation: unknown) => void (handOver.sqData = quotation),
  getSQData: () => handOver.sqData,
  setSQEdit: (isEdit: boolean) => void (handOver.isEdit = isEdit),
  getSQEdit: () => handOver.isEdit,
}

import type { StoredDocument } from '@/documents/storedDocument'
import { allOfType, documentFeeds, type DbSuffix, type DocumentChange } from './documentFeed'

export interface TypeRegistration<D = StoredDocument> {
  docType: string
  handleChangesFoo(change: DocumentChange<D>): void
  /** The documents of another shop or app type follow: drop all that were delivered so far. */
  forgetDocuments(): void
}

const listenTo =
  (dbSufix: DbSuffix) =>
  <D extends StoredDocument>(registration: TypeRegistration<D>): void => {
    const { docType } = registration
    // The loyalty rules are one document, named like its type.
    const topic = docType === 'loyalty' ? docType : allOfType(docType)
    documentFeeds[dbSufix].follow([topic], {
      handlePouchChangesEvent: (change: DocumentChange<D>) => registration.handleChangesFoo(change),
      forgetDocuments: () => registration.forgetDocuments(),
    })
  }

/** Follows document types that no view of the server names. */
export const pouchPreChangesHelper = {
  listenToMainDBChanges: listenTo('maindb'),
  /** For callers to come: types of the configuration database. */
  listenToCoreDBChanges: listenTo('coredb'),
}

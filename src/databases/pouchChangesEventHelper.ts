import type { StoredDocument } from '@/documents/storedDocument'
import { allOfType, documentFeeds, type DbSuffix, type Follower } from './documentFeed'
import { feedViews } from '@/sharedRules/feedViews'
import { applyChange, emptyCollection, type CollectionRules, type LiveCollection } from './liveCollection'

type Selection = {
  [suffix in DbSuffix]:
    | { dbSufix: suffix; view: keyof (typeof feedViews)[suffix]; doc_ids?: undefined }
    | { dbSufix: suffix; view?: undefined; doc_ids: readonly string[] }
}[DbSuffix]

/** What a store follows. Every change carries its document. */
export type ChangeFeedParams<D = StoredDocument> = Selection & Follower<D>

export interface TypeFeedParams<D = StoredDocument> extends Follower<D> {
  dbSufix: DbSuffix
  docType: string
}

type CollectionEntry<D = StoredDocument> = LiveCollection<D> & CollectionRules<D>

export interface CollectionParams {
  /** "maindb" by default. */
  dbSufix?: DbSuffix
  /** Document type → the collection that holds its documents. */
  allConfigs: Record<string, CollectionEntry>
}

/**
 * The one way in which stores learn of documents: first of those that are stored, then of each change. A registration
 * lasts as long as the app; it may come before any database is open, and it holds for every shop that is opened.
 */
export const pouchChangesEventHelper = {
  listenToPouchDbChangesEvents<D extends StoredDocument>(params: ChangeFeedParams<D>): void {
    const types: Record<string, readonly string[]> = feedViews[params.dbSufix]
    const topics = params.view ? types[params.view]!.map(allOfType) : params.doc_ids!
    documentFeeds[params.dbSufix].follow(topics, params)
  },

  /** Follows one document type, which no view of the server has to name. */
  listenToPouchDbChangesEvents2<D extends StoredDocument>(params: TypeFeedParams<D>): void {
    documentFeeds[params.dbSufix].follow([allOfType(params.docType)], params)
  },

  /** Keeps typed collections in step. */
  initCollection({ dbSufix = 'maindb', allConfigs }: CollectionParams): void {
    for (const [type, entry] of Object.entries(allConfigs)) {
      documentFeeds[dbSufix].follow([allOfType(type)], {
        handlePouchChangesEvent: (change) => applyChange(change, entry, entry),
        forgetDocuments: () => emptyCollection(entry, entry),
      })
    }
  },
}

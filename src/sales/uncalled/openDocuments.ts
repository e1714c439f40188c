import dayjs from 'dayjs'
import { createLiveCollection, documentOf, type CollectionItem } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { StoredDocument } from '@/documents/storedDocument'
import { utilsSvc } from '@/frame/utilsSvc'

interface OpenDocument extends StoredDocument {
  orderStatus?: string
  sales_info?: Record<string, unknown>
}

interface Rules {
  /** An order in one of these states is no longer open. */
  closed: string[]
  /** Its date, and the field that gets it in words. */
  date: string
  dateText: string
}

/** The open documents of one type. They are followed as soon as somebody asks for them. */
export function openDocuments(type: string, { closed, date, dateText }: Rules) {
  const documents = createLiveCollection<OpenDocument>()
  const renderCallbacks = new Map<string, () => void>()
  let isFollowed = false

  function followed() {
    if (!isFollowed) pouchChangesEventHelper.initCollection({ allConfigs: { [type]: entry } })
    isFollowed = true
    return documents
  }

  const entry = {
    ...documents,
    pop: ({ orderStatus = '' }: OpenDocument) => closed.includes(orderStatus),
    postProcessing(_: string, { sales_info }: CollectionItem<OpenDocument>) {
      if (sales_info?.[date]) sales_info[dateText] = dayjs(sales_info[date] as string).format('MMMM D, YYYY')
      renderCallbacks.get(type)?.()
    },
  }

  return {
    getAllDocs: () => utilsSvc.clone(followed().collection),
    getDocById: (key: string | number) => documentOf(followed(), `${type}_${key}`),
    /** Called after every change of a document of this type. */
    registerForRenderApply: (ofType: string, render: () => void) => void renderCallbacks.set(ofType, render),
    unregisterRenderApply: (ofType: string) => void renderCallbacks.delete(ofType),
  }
}

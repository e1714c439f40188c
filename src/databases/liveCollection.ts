import { trigger, TriggerOpTypes } from '@vue/reactivity'
import { shallowReactive, toRaw, type markRaw } from 'vue'
import type { StoredDocument } from '@/documents/storedDocument'
import type { DocumentChange } from './documentFeed'

/** A document in a collection. Whoever wants to change one changes a copy. */
export type CollectionItem<D = StoredDocument> = D & { $index: number }
export type Positions = Record<string, number | undefined>

/** Documents in order of first arrival, and the position of each by its `_id`. Changed in place, never replaced. */
export interface LiveCollection<D = StoredDocument> {
  collection: CollectionItem<D>[]
  indexes: Positions
}

export interface CollectionRules<D = StoredDocument> {
  /** After an insert or update, and before a removal, when the item is still in its place. */
  postProcessing?(docId: string, item: CollectionItem<D>, bDeleted: boolean): void
  /** True for a document that is to stay out, or to leave. */
  pop?(doc: D): boolean
}

/** Thousands of documents: the list is watched, the documents in it are not. */
export const createLiveCollection = <D = StoredDocument>(): LiveCollection<D> => ({
  collection: shallowReactive([]),
  indexes: shallowReactive<Positions>({}),
})

/** What Vue's types leave as it is. */
type Unwatched = ReturnType<typeof markRaw<object>>

/**
 * Vue asks for `__v_skip` before it watches an object. On the prototype it costs a document nothing. A store whose
 * items are more than their documents hands in items of a class of its own.
 */
export interface LiveRecord extends Unwatched {}
export class LiveRecord {
  get __v_skip() {
    return true
  }
}

/** By the whole id of the document. */
export const documentOf = <D>(
  { collection, indexes }: LiveCollection<D>,
  id: string,
): CollectionItem<D> | undefined => collection[indexes[id] ?? -1]

export function PouchDbItem<D extends object>(doc: D, $index: number): CollectionItem<D> {
  const item: D & { $index?: number } = doc instanceof LiveRecord ? doc : Object.assign(new LiveRecord(), doc)
  item.$index = $index
  return item as CollectionItem<D>
}

export function addChild<D extends { _id: string }>(
  index: number,
  item: CollectionItem<D>,
  indexes: Positions,
  collection: CollectionItem<D>[],
): void {
  if (index === collection.length) put(collection, index, item)
  else collection.splice(index, 0, item)
  put(indexes, item._id, index)
}

/** As `watched[key] = value` for a new key, in a fifth of the time: there are tens of thousands at each start. */
function put<T extends object, K extends keyof T>(watched: T, key: K, value: T[K]): void {
  const plain = toRaw(watched)
  plain[key] = value
  trigger(plain, TriggerOpTypes.ADD, String(key), value)
}

export function updateChild<D>(
  index: number,
  item: CollectionItem<D>,
  collection: CollectionItem<D>[],
): void {
  collection[index] = item
}

export function updateIndexes<D extends { _id: string }>(
  from: number,
  indexes: Positions,
  collection: CollectionItem<D>[],
  to = collection.length,
): void {
  for (const item of collection.slice(from, to)) {
    item.$index = from
    indexes[item._id] = from++
  }
}

export function removeChild<D>(
  id: string,
  indexes: Positions,
  collection: CollectionItem<D>[],
): number | undefined {
  const position = indexes[id]
  if (position === undefined) return undefined
  collection.splice(position, 1)
  indexes[id] = undefined
  return position
}

/** Brings a collection in step with one change. */
export function applyChange<D extends StoredDocument>(
  { id, doc, deleted }: DocumentChange<D>,
  { collection, indexes }: LiveCollection<D>,
  { postProcessing, pop }: CollectionRules<D> = {},
): void {
  const position = toRaw(indexes)[id]
  if (deleted || doc.deleted === '1' || pop?.(doc)) {
    if (position === undefined) return
    postProcessing?.(id, collection[position]!, true)
    removeChild(id, indexes, collection)
    updateIndexes(position, indexes, collection)
    return
  }
  const item = PouchDbItem(doc, position ?? collection.length)
  if (position === undefined) addChild(item.$index, item, indexes, collection)
  else updateChild(position, item, collection)
  postProcessing?.(id, item, false)
}

/** From the last to the first, so that what a store derives from its items is taken back in order. */
export function emptyCollection<D extends StoredDocument>(
  { collection, indexes }: LiveCollection<D>,
  { postProcessing }: CollectionRules<D> = {},
): void {
  for (let last = collection.at(-1); last; last = collection.at(-1)) {
    postProcessing?.(last._id, last, true)
    collection.pop()
  }
  for (const id of Object.keys(indexes)) delete indexes[id]
}

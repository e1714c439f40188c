import { addChild, PouchDbItem, removeChild, updateChild, updateIndexes } from '../liveCollection'
import { pouchChangesEventHelper as called } from '../pouchChangesEventHelper'

/** The whole service, with what stores need that keep their own lists. */
export const pouchChangesEventHelper = {
  ...called,
  PouchDbItem,
  addChild,
  updateChild,
  updateIndexes,
  removeChild,
}

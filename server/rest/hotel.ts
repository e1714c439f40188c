/*
 * Keeps tariffs, extras, rooms and bookings of a hotel as documents whose ids consist of the kind
 * and a key. Three builders make the handlers for creating, updating and deleting from a kind, and
 * the last two load the stored record through known() first. Records are otherwise taken over
 * unread, so the care here goes to ids and keys. Deleted records stay with a mark, and their keys
 * can be given again.
 */
import type { StoredDocument } from '@/documents/storedDocument'
import type { Shop } from '../data'
import { Refusal } from '../failures'
import type { Handler, Handlers } from './request'

type HotelRecord = Partial<StoredDocument> & Record<string, unknown>

type Kind = 'tariff' | 'addOn' | 'room' | 'roomTrans'

/** The field in which a record says its own key; bookings name a room by it. */
const keyFields: Partial<Record<Kind, string>> = { room: 'id', roomTrans: 'refBookingId' }

/**
 * A sent _id wins. Otherwise the key field serves: a room with id "101" is "room_101". Tariffs and
 * extras have no such field and need their _id.
 */
const idOf = (kind: Kind, record: HotelRecord) => {
  const key = record[keyFields[kind] ?? '']
  return String(record._id ?? `${kind}_${String(key)}`)
}

async function create({ maindb, registers }: Shop, kind: Kind, record: HotelRecord): Promise<StoredDocument> {
  const field = keyFields[kind]
  // Rooms are called what the house calls them.
  const given = kind === 'room' ? record.id : undefined
  // A room without an id of its own is numbered like the other kinds.
  const key = given || String(registers.nextNumber(kind))
  const _id = `${kind}_${String(key)}`
  const before = await maindb.get<StoredDocument>(_id)
  // A deleted record does not block its key: creating room 101 again replaces the old document.
  if (before && before.deleted !== '1') throw new Refusal(`"${String(key)}" is there already`)
  const stored: HotelRecord & StoredDocument = { ...record, _id }
  // Bookings thus get their new number as refBookingId, whatever the request had there.
  if (field) stored[field] = key
  maindb.save(stored)
  return stored
}

const creating =
  (kind: Kind): Handler =>
  ({ shop, params }) =>
    create(shop, kind, params as HotelRecord)

async function known({ maindb }: Shop, kind: Kind, record: HotelRecord): Promise<StoredDocument> {
  const id = idOf(kind, record)
  // The prefix confines a handler to its own kind. Its underscore counts: "roomTrans_5" does not
  // begin with "room_".
  const stored = id.startsWith(`${kind}_`) ? await maindb.get<StoredDocument>(id) : undefined
  if (!stored || stored.deleted === '1') throw new Refusal('This entry is no longer there')
  return stored
}

const updating =
  (kind: Kind): Handler =>
  async ({ shop, params }) => {
    const record = params as HotelRecord
    const before = await known(shop, kind, record)
    const field = keyFields[kind]
    // The key stays as stored, so a changed room id in the form has no effect and bookings still
    // find their room.
    const key = field && { [field]: (before as HotelRecord)[field] }
    // Apart from id and key, the request replaces the whole record: a field it leaves out is gone.
    const stored = { ...record, _id: before._id, ...key }
    shop.maindb.save(stored)
    return stored
  }

const deleting =
  (kind: Kind): Handler =>
  async ({ shop, params }) => {
    // Here the stored record is kept and the request serves just to find it.
    shop.maindb.save({ ...(await known(shop, kind, params as HotelRecord)), deleted: '1' })
    return { message: 'Deleted' }
  }

/** Tariffs, rooms and bookings are kept as they come. */
export const hotel: Handlers = {
  'hotel/createTarrif': creating('tariff'),
  'hotel/updateTarrif': updating('tariff'),
  'hotel/deleteTarrif': deleting('tariff'),
  'hotel/createExtra': creating('addOn'),
  'hotel/updateExtra': updating('addOn'),
  'hotel/deleteExtra': deleting('addOn'),
  'hotel/createRoom': creating('room'),
  async 'hotel/createRooms'({ shop, params }) {
    const rooms = []
    // One after the other, so rooms ahead of a refused one are already saved. A single record
    // works like a list of one.
    for (const record of [params].flat()) rooms.push(await create(shop, 'room', record as HotelRecord))
    return rooms
  },
  'hotel/updateRoom': updating('room'),
  'hotel/deleteRoom': deleting('room'),
  'hotel/createReservation': creating('roomTrans'),
  'hotel/updateReservation': updating('roomTrans'),
  'hotel/getAllReservations': ({ shop }) => shop.maindb.all('roomTrans_'),
  'hotel/updateSettings'({ shop, params }) {
    // The fixed id makes this one document per shop, replaced as a whole.
    shop.maindb.save({ ...(params as HotelRecord), _id: 'kzHotelSettings_1' })
    return { message: 'Settings saved' }
  },
}

/*
 * Keeps a hotel's rooms, bookings, prices and settings as live collections, fed by database
 * changes once `startHotelSvc` has run. Bookings are grouped by room in one computed map, and a
 * room record looks up its own ids there on each read instead of storing them.
 */
import { computed } from 'vue'
import { hotelServerApis } from '@/api/uncalled/hotelServerApis'
import { applyChange, createLiveCollection, emptyCollection, LiveRecord } from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import type { Room, RoomBooking } from '@/documents/uncalled/hotel'

const rooms = createLiveCollection<RoomRecord>()
const bookings = createLiveCollection<RoomBooking>()
const tariffs = createLiveCollection()
const addOns = createLiveCollection()
const settings = createLiveCollection()

/**
 * The two live states double as indexes into the pair of sets kept for a room.
 */
const isLive = ({ status }: RoomBooking): boolean => status === 0 || status === 1

/** By room, the ids of its bookings in each state. */
const bookingsOfRooms = computed(() => {
  const byRoom = new Map<string, [zero: Set<string>, one: Set<string>]>()
  for (const { status, refBookingId, roomsInfo } of bookings.collection) {
    for (const { roomId } of roomsInfo) {
      if (!byRoom.has(roomId)) byRoom.set(roomId, [new Set(), new Set()])
      // A booking in state 1 for rooms A, B and A puts its id once into the second set of each
      // room.
      byRoom.get(roomId)![status]!.add(refBookingId)
    }
  }
  return byRoom
})

/** A room with its live bookings, in whatever order the two arrive. */
export interface RoomRecord extends Room {
  $index: number
}
export class RoomRecord extends LiveRecord {
  constructor(doc: Room) {
    super()
    Object.assign(this, doc)
  }
  /**
   * A room without bookings has no entry in the map and gets an empty list.
   */
  get zero(): string[] {
    return [...(bookingsOfRooms.value.get(this.id)?.[0] ?? [])]
  }
  get one(): string[] {
    return [...(bookingsOfRooms.value.get(this.id)?.[1] ?? [])]
  }
}

/** The rooms of a hotel, what they cost and who has booked them. */
export const hotelSvc = {
  ...hotelServerApis,
  tariffCollections: tariffs.collection,
  addOnTariffCollections: addOns.collection,
  roomCollections: rooms.collection,
  reservationCollections: bookings.collection,
  settingsCollections: settings.collection,
}

/** The first screen that needs the rooms starts this. */
export function startHotelSvc(): void {
  // `pop` picks out bookings that are no longer live; `bookingsOfRooms` has no set for any other
  // state.
  pouchChangesEventHelper.initCollection({
    allConfigs: {
      tariff: tariffs,
      addOn: addOns,
      roomTrans: { ...bookings, pop: (booking: RoomBooking) => !isLive(booking) },
      kzHotelSettings: settings,
    },
  })
  pouchChangesEventHelper.listenToPouchDbChangesEvents2<Room>({
    dbSufix: 'maindb',
    docType: 'room',
    // The plain document lacks the `zero` and `one` getters, so each change is wrapped in a new
    // record.
    handlePouchChangesEvent: (change) => applyChange({ ...change, doc: new RoomRecord(change.doc) }, rooms),
    forgetDocuments: () => emptyCollection(rooms),
  })
}

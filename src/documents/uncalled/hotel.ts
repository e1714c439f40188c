import type { StoredDocument } from '../storedDocument'

export interface Room extends StoredDocument {
  /** By which bookings name it. */
  id: string
}

export interface RoomBooking extends StoredDocument {
  /** 0 and 1 are live, anything else is over. */
  status: number
  refBookingId: string
  roomsInfo: { roomId: string }[]
}

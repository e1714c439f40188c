import { endpoint, endpointWithReply, restClient } from '../restClient'

/** Records of a hotel, as the server wants them. */
export const hotelServerApis = restClient('reply', {
  createTarrif: endpoint<object>('POST', 'hotel/createTarrif', { once: 'form' }),
  updateTarrif: endpointWithReply<object>('POST', 'hotel/updateTarrif'),
  deleteTarrif: endpointWithReply<object>('POST', 'hotel/deleteTarrif'),
  createExtra: endpointWithReply<object>('POST', 'hotel/createExtra', { once: 'form' }),
  updateExtra: endpointWithReply<object>('POST', 'hotel/updateExtra'),
  deleteExtra: endpointWithReply<object>('POST', 'hotel/deleteExtra'),
  createRoom: endpointWithReply<object>('POST', 'hotel/createRoom', { once: 'form' }),
  createRooms: endpointWithReply<object[]>('POST', 'hotel/createRooms'),
  updateRoom: endpointWithReply<object>('POST', 'hotel/updateRoom'),
  deleteRoom: endpointWithReply<object>('POST', 'hotel/deleteRoom'),
  createReservation: endpointWithReply<object>('POST', 'hotel/createReservation', { once: 'form' }),
  updateReservation: endpointWithReply<object>('POST', 'hotel/updateReservation'),
  getAllReservations: endpointWithReply<object>('POST', 'hotel/getAllReservations'),
  updateSettings: endpointWithReply<object>('POST', 'hotel/updateSettings'),
})

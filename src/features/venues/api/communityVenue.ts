/** These are the community's own halls, which are free of charge. */
import { path, request, requestList, requestRecord } from '@/api/request'
import { toClockText } from '@/utils/clock'

export interface CommunityVenue {
  name: string
  communityId?: string
  capacity?: number
  address?: string
  /** The addresses of the pictures, joined by commas. */
  carouselImageUrl?: string
}

export interface VenueDay {
  /** "YYYY-MM-DD" */
  date: string
  displayDate: string
  fullyBooked: boolean
  today: boolean
  weekDay: string
}

export interface VenueTimeSlot {
  /** "HH:mm" */
  startTime: string
  endTime: string
  timeSlot: string
  available: boolean
}

/**
 * Names the community as well as the hall, and has no field for an amount.
 */
export interface CommunityVenueReservation {
  communityId: string
  venueId: string
  reservationDate: string
  startTime: string
  endTime: string
  purpose: string
  participantsCount: number
}

/**
 * A new reservation is posted to this address itself, while the lists of days and time slots are
 * below it.
 */
const reservations = '/app/communityVenueReservation'

export const getCommunityVenue = (id: string) => requestRecord<CommunityVenue>({ url: path`/app/communityVenue/${id}` })

/**
 * The days are asked for by community, unlike the time slots, which need a venue and a date.
 */
export const getVenueNextEightDaysStatus = (params: { communityId: string }) =>
  requestList<VenueDay>({ url: `${reservations}/getNextEightDaysStatus`, params })

/**
 * Both times go through `toClockText`, so callers can rely on the "HH:mm" that `VenueTimeSlot`
 * promises. `timeSlot` and `available` stay as the server sent them, and slots that are taken are
 * kept in the list.
 */
export async function getVenueTimeSlotsStatus(params: { venueId: string, date: string }) {
  const slots = await requestList<VenueTimeSlot>({ url: `${reservations}/getTimeSlotsStatus`, params })
  return slots.map(slot => ({ ...slot, startTime: toClockText(slot.startTime), endTime: toClockText(slot.endTime) }))
}

export const addCommunityVenueReservation = (data: CommunityVenueReservation) => request({ url: reservations, method: 'post', data })

/*
 * Lets residents see and book the free hours of a community hall. Bookings are kept in one list
 * per world, and availability is never stored: `slotsOf` works it out from that list each time.
 * The day overview, the slot list and the booking check all use it, so a new booking shows up in
 * each of them at once.
 */
import dayjs from 'dayjs'
import type { CommunityVenue, CommunityVenueReservation, VenueDay, VenueTimeSlot } from '../../../src/features/venues/api/communityVenue.ts'
import { photoOf } from '../../ground/pictures.ts'
import { clockOf } from '../../ground/times.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { perWorld, type World } from '../../world.ts'

/**
 * The purpose and the number of participants are checked when booking but not stored.
 */
type Booked = Omit<CommunityVenueReservation, 'purpose' | 'participantsCount'> & { userId: string }

const dayOf = (inDays: number) => dayjs().add(inDays, 'day').format('YYYY-MM-DD')
/**
 * The hours 9 to 20, so the last slot is 20:00 to 21:00.
 */
const hours = Array.from({ length: 12 }, (_, index) => index + 9)

const halls: Record<string, CommunityVenue> = {
  1: {
    communityId: '101', name: '云庭社区礼堂', capacity: 80, address: '江畔云庭邻里中心4楼',
    carouselImageUrl: ['court-basketball', 'microphone-stage', 'mask-happy'].map(name => photoOf(name, '900x600')).join(','),
  },
}

const booked = (inDays: number, from: number, to: number): Booked =>
  ({ userId: '', communityId: '101', venueId: '1', reservationDate: dayOf(inDays), startTime: clockOf(from), endTime: clockOf(to) })

/**
 * The booking four days ahead runs from 9 to 21 and takes all twelve slots, which makes that day
 * fully booked.
 */
export const hallBookingsOf = perWorld(
  () => [booked(0, 19, 21), booked(1, 10, 11), booked(1, 14, 17), booked(2, 9, 12), booked(4, 9, 21), booked(6, 15, 16)],
)

const slotsOf = (world: World, venueId: string, date: string) => hours.map((hour): VenueTimeSlot => {
  const [startTime, endTime] = [clockOf(hour), clockOf(hour + 1)]
  // The strict comparisons let bookings touch: one from 10:00 to 11:00 leaves the slots before and
  // after it free. Times are compared as text, so they all need the same zero-padded form.
  const taken = hallBookingsOf(world).some(booking => booking.venueId === venueId && booking.reservationDate === date
    && booking.startTime < endTime && booking.endTime > startTime)
  return { startTime, endTime, timeSlot: `${startTime}-${endTime}`, available: !taken }
})

export function communityVenues({ world, get, post }: Sandbox) {
  function findHall(id: string) {
    // A plain lookup would also find inherited names such as `constructor`.
    if (!Object.hasOwn(halls, id)) throw new Refusal('场地不存在')
    return halls[id]
  }

  get('/app/communityVenue/:id', ({ params }) => findHall(params.id))
  get('/app/communityVenueReservation/getTimeSlotsStatus', ({ query: { venueId, date } }) =>
    findHall(venueId) && slotsOf(world, venueId, date))
  const nextDays = [0, 1, 2, 3, 4, 5, 6, 7]
  // If the community has no hall, `every` runs over an empty list and the day counts as fully
  // booked.
  get('/app/communityVenueReservation/getNextEightDaysStatus', ({ query: { communityId } }) => nextDays.map((inDays): VenueDay => {
    const day = dayjs().add(inDays, 'day')
    const hallIds = Object.keys(halls).filter(id => halls[id].communityId === communityId)
    return {
      date: dayOf(inDays), displayDate: day.format('MM-DD'), today: !inDays, weekDay: `周${'日一二三四五六'[day.day()]}`,
      fullyBooked: hallIds.every(id => slotsOf(world, id, dayOf(inDays)).every(({ available }) => !available)),
    }
  }))

  post('/app/communityVenueReservation', ({ user: { userId }, body }) => {
    const { communityId, venueId, reservationDate, startTime, endTime, purpose, participantsCount }: CommunityVenueReservation = body
    // A hall without a capacity accepts any number of participants from 1 up.
    const { capacity = Infinity } = findHall(String(venueId))
    if (!purpose) throw new Refusal('请输入预约用途')
    if (!(participantsCount >= 1 && participantsCount <= capacity)) throw new Refusal('参与人数超过场地容量')
    // Picks the whole slots inside the wanted time: 14:00 to 17:00 gives those starting at 14, 15
    // and 16.
    const chosen = slotsOf(world, String(venueId), reservationDate).filter(slot => slot.startTime >= startTime && slot.endTime <= endTime)
    if (!chosen.length || dayjs(`${reservationDate} ${startTime}`).isBefore(dayjs())) throw new Refusal('该时段不可预约')
    if (chosen.some(({ available }) => !available)) throw new Refusal('手慢了，该时段刚刚被预约，请选择其他时间')
    // Nothing is awaited between the check and this line, so no other call can take the slots in
    // between.
    hallBookingsOf(world).push({ userId, communityId, venueId: String(venueId), reservationDate, startTime, endTime })
  })
}

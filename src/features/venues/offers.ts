/** What activity, catering and fitness venues offer: their rooms, and their packages by day. */
import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'
import { toClockText, toEndMinutes } from '@/utils/clock'
import { asList, firstGiven } from '@/utils/shapes'
import type { DayKind, Venue, VenuePackage, VenueRoom } from './api/venue'
import type { HourMark } from './api/venueRent'

export const dayLabels: Record<DayKind, string> = { 1: '工作日', 2: '节假日', 3: '调休日' }

/** Labels write "-" and ":" in many ways. This makes them comparable. */
export const normalizeSlotLabel = (text: unknown) =>
  String(text ?? '').replace(/\s/g, '').replaceAll('：', ':').replace(/[—–－]/g, '-').toLowerCase()

export function roomsOf({ detailList, details, roomList, subRoomList, children }: Venue) {
  const rooms = [detailList, details, roomList, subRoomList, children].find(list => Array.isArray(list))
  return asList<VenueRoom>(rooms).map(({ detailId, id, roomId, subRoomId, newVenueDetailId, ...names }, index) => ({
    id: firstGiven(detailId, id, roomId, subRoomId, newVenueDetailId) ?? '',
    name: firstGiven(names.detailName, names.name, names.roomName, names.subRoomName) ?? `子房间${index + 1}`,
  })).filter(({ id }) => id)
}

/** The fee in yuan an hour on this kind of day, or nothing if the venue doesn't name one. */
export function dayFeeOf({ holidayFee, workdayFee, fee, unitPrice }: Venue, day: DayKind) {
  const given = day === 2 ? firstGiven(holidayFee, workdayFee, fee, unitPrice) : firstGiven(workdayFee, fee, unitPrice, holidayFee)
  return given === undefined || Number.isNaN(Number(given)) ? undefined : Number(given)
}

/** Some packages are for holidays only, some for the other days. */
export const packagesOn = (packages: unknown, day: DayKind) => asList<VenuePackage>(packages).filter(({ priceRule }) => {
  const rule = Number(priceRule)
  return rule === 2 ? day === 2 : rule === 3 ? day !== 2 : true
})

/** The hours of the day for which a package is sold, or nothing if it has none. */
export function packageTime({ startTime, endTime }: VenuePackage) {
  const [start, end] = [toClockText(startTime), toClockText(endTime)]
  return start && end ? `${start}-${end}` : ''
}
export const packageHours = ({ hour, packageHour, durationHour }: VenuePackage) => Number(firstGiven(hour, packageHour, durationHour)) || 0

/** Tells by its label whether a time of the day is taken. */
export type TakenSlots = Map<string, boolean>
export const takenSlots = (marks?: HourMark[] | null): TakenSlots => new Map(asList<HourMark>(marks)
  .map(({ hour, used }) => [normalizeSlotLabel(hour), used === '1'] as const).filter(([label]) => label))

/** The service labels a time by the name of the package, or as "09:00-12:00" or "09-12". */
export function packageTakenState(venuePackage: VenuePackage, slots: TakenSlots) {
  const time = packageTime(venuePackage)
  const labels = [normalizeSlotLabel(venuePackage.name), time, time.replace(/:\d\d/g, '')]
  return slots.get(labels.find(label => label && slots.has(label)) ?? '') ?? false
}

/** The chosen package as long as it is free, else the first free one. If all are taken it is the first one. */
export function pickDefaultPackage(packages: VenuePackage[], chosenId: VenuePackage['id'], isTaken: (offer: VenuePackage) => boolean) {
  const free = packages.filter(offer => !isTaken(offer))
  return free.find(({ id }) => id === chosenId) ?? free[0] ?? packages[0]
}

/** Returns whether a time of this day has ended by `now`, in ms. Without a time the whole day counts. */
export const isOver = (date: string, { startTime = '', endTime = '' } = {}, now = currentTime()) =>
  dayjs(date).add(toEndMinutes(startTime, endTime), 'minute').valueOf() <= now

/** A package without hours of its own is booked for the whole day. */
export function bookedRange(venue: Venue, offer: VenuePackage = {}) {
  const [opens, closes] = [toClockText(venue.startTime, '09:00'), toClockText(venue.endTime, '21:00')]
  return { startTime: toClockText(offer.startTime, opens), endTime: toClockText(offer.endTime, closes) }
}

/** The packages of a private venue whose time on this day isn't over yet. */
export const packagesLeft = (venue: Venue, packages: unknown, kind: DayKind, date: string, now?: number) =>
  packagesOn(packages, kind).filter(offer => !isOver(date, bookedRange(venue, offer), now))

/** What activity, catering and fitness venues offer: their rooms, and their packages by day. */
import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'
import { toClockText, toEndMinutes } from '@/utils/clock'
import { asList, firstGiven } from '@/utils/shapes'
import type { DayKind, Venue, VenuePackage, VenueRoom } from './api/venue'
import type { HourMark } from './api/venueRent'

export const dayLabels: Record<DayKind, string> = { 1: '工作日', 2: '节假日', 3: '调休日' }

/** "-" for "to" and ":" in times come in many shapes. */
export const normalizeSlotLabel = (text: unknown) =>
  String(text ?? '').replace(/\s/g, '').replaceAll('：', ':').replace(/[—–－]/g, '-').toLowerCase()

export function roomsOf({ detailList, details, roomList, subRoomList, children }: Venue) {
  const rooms = [detailList, details, roomList, subRoomList, children].find(list => Array.isArray(list))
  return asList<VenueRoom>(rooms).map(({ detailId, id, roomId, subRoomId, newVenueDetailId, ...names }, index) => ({
    id: firstGiven(detailId, id, roomId, subRoomId, newVenueDetailId) ?? '',
    name: firstGiven(names.detailName, names.name, names.roomName, names.subRoomName) ?? `子房间${index + 1}`,
  })).filter(({ id }) => id)
}

/** Yuan an hour, on this kind of day. Nothing when the venue doesn't tell. */
export function dayFeeOf({ holidayFee, workdayFee, fee, unitPrice }: Venue, day: DayKind) {
  const given = day === 2 ? firstGiven(holidayFee, workdayFee, fee, unitPrice) : firstGiven(workdayFee, fee, unitPrice, holidayFee)
  return given === undefined || Number.isNaN(Number(given)) ? undefined : Number(given)
}

/** Some packages are for holidays only, some for the other days. */
export const packagesOn = (packages: unknown, day: DayKind) => asList<VenuePackage>(packages).filter(({ priceRule }) => {
  const rule = Number(priceRule)
  return rule === 2 ? day === 2 : rule === 3 ? day !== 2 : true
})

/** Hours of the day that a package has for itself, or nothing. */
export function packageTime({ startTime, endTime }: VenuePackage) {
  const [start, end] = [toClockText(startTime), toClockText(endTime)]
  return start && end ? `${start}-${end}` : ''
}
export const packageHours = ({ hour, packageHour, durationHour }: VenuePackage) => Number(firstGiven(hour, packageHour, durationHour)) || 0

/** The labels that are taken on a day. */
export type TakenSlots = Map<string, boolean>
export const takenSlots = (marks?: HourMark[] | null): TakenSlots => new Map(asList<HourMark>(marks)
  .map(({ hour, used }) => [normalizeSlotLabel(hour), used === '1'] as const).filter(([label]) => label))

/** A day names its times by the package, by "09:00-12:00" or by "09-12". */
export function packageTakenState(venuePackage: VenuePackage, slots: TakenSlots) {
  const time = packageTime(venuePackage)
  const labels = [normalizeSlotLabel(venuePackage.name), time, time.replace(/:\d\d/g, '')]
  return slots.get(labels.find(label => label && slots.has(label)) ?? '') ?? false
}

/** The chosen package as long as it is free, else the first free one; when all are taken the first one, which shows it. */
export function pickDefaultPackage(packages: VenuePackage[], chosenId: VenuePackage['id'], isTaken: (offer: VenuePackage) => boolean) {
  const free = packages.filter(offer => !isTaken(offer))
  return free.find(({ id }) => id === chosenId) ?? free[0] ?? packages[0]
}

/** Whether a time that begins on this day has ended by now, in ms; the day itself, where no time is known. */
export const isOver = (date: string, { startTime = '', endTime = '' } = {}, now = currentTime()) =>
  dayjs(date).add(toEndMinutes(startTime, endTime), 'minute').valueOf() <= now

/** What lacks hours of its own is booked for the whole day. */
export function bookedRange(venue: Venue, offer: VenuePackage = {}) {
  const [opens, closes] = [toClockText(venue.startTime, '09:00'), toClockText(venue.endTime, '21:00')]
  return { startTime: toClockText(offer.startTime, opens), endTime: toClockText(offer.endTime, closes) }
}

/** The packages of a private venue that can still be booked on a day: those whose time is over can't. */
export const packagesLeft = (venue: Venue, packages: unknown, kind: DayKind, date: string, now?: number) =>
  packagesOn(packages, kind).filter(offer => !isOver(date, bookedRange(venue, offer), now))

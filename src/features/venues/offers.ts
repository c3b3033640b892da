/*
 * Works out what a venue offers on one kind of day: its rooms, its hourly fee and its packages,
 * and which packages are taken or over. Values may come under several field names, and the first
 * one given wins. `takenSlots` maps the normalized labels of the server's marks to whether they
 * are taken, and `packageTakenState` looks a package up there by name or time. `packagesLeft`
 * picks the packages for the day and drops those whose `bookedRange` has ended.
 */
import dayjs from '@/platform/dayjs'
import { now as currentTime } from '@/platform/now'
import { toClockText, toEndMinutes } from '@/utils/clock'
import { asList, firstGiven } from '@/utils/shapes'
import { dayKinds, priceRules, type DayKind, type Venue, type VenuePackage, type VenueRoom } from './api/venue'
import type { HourMark } from './api/venueRent'

export const dayLabels: Record<DayKind, string> = {
  [dayKinds.workday]: '工作日', [dayKinds.holiday]: '节假日', [dayKinds.workingWeekend]: '调休日',
}

/** The server sometimes writes "：" instead of ":", and "—" instead of "-". */
export const normalizeSlotLabel = (text: unknown) =>
  String(text ?? '').replace(/\s/g, '').replaceAll('：', ':').replace(/[—–－]/g, '-').toLowerCase()

/**
 * The first field that is a list wins, even if it is empty. Rooms without an id are dropped only
 * after numbering, so a nameless third room is "子房间3" even if the second was dropped.
 */
export function roomsOf({ detailList, details, roomList, subRoomList, children }: Venue) {
  const rooms = [detailList, details, roomList, subRoomList, children].find(list => Array.isArray(list))
  return asList<VenueRoom>(rooms).map(({ detailId, id, roomId, subRoomId, newVenueDetailId, ...names }, index) => ({
    id: firstGiven(detailId, id, roomId, subRoomId, newVenueDetailId) ?? '',
    name: firstGiven(names.detailName, names.name, names.roomName, names.subRoomName) ?? `子房间${index + 1}`,
  })).filter(({ id }) => id)
}

/** The fee is in yuan per hour. */
export function dayFeeOf({ holidayFee, workdayFee, fee, unitPrice }: Venue, day: DayKind) {
  // A fee for the other kind of day is better than none: if only `workdayFee` is given, it also
  // applies on holidays. A working weekend is charged like a workday.
  const given = day === dayKinds.holiday
    ? firstGiven(holidayFee, workdayFee, fee, unitPrice) : firstGiven(workdayFee, fee, unitPrice, holidayFee)
  return given === undefined || Number.isNaN(Number(given)) ? undefined : Number(given)
}

export const packagesOn = (packages: unknown, day: DayKind) => asList<VenuePackage>(packages).filter(({ priceRule }) => {
  const rule = Number(priceRule)
  const isHoliday = day === dayKinds.holiday
  // A missing `priceRule` becomes NaN, which equals neither rule, so the package is offered on
  // every day.
  return rule === priceRules.holidays ? isHoliday : rule === priceRules.workdays ? !isHoliday : true
})

export function packageTime({ startTime, endTime }: VenuePackage) {
  const [start, end] = [toClockText(startTime), toClockText(endTime)]
  return start && end ? `${start}-${end}` : ''
}
export const packageHours = ({ hour, packageHour, durationHour }: VenuePackage) => Number(firstGiven(hour, packageHour, durationHour)) || 0

export type TakenSlots = Map<string, boolean>
/**
 * If two marks have the same label, the later one counts.
 */
export const takenSlots = (marks?: HourMark[] | null): TakenSlots => new Map(asList<HourMark>(marks)
  .map(({ hour, used }) => [normalizeSlotLabel(hour), used === '1'] as const).filter(([label]) => label))

/** The keys of `slots` are names of packages, or hours such as "09:00-12:00" or "09-12". */
export function packageTakenState(venuePackage: VenuePackage, slots: TakenSlots) {
  const time = packageTime(venuePackage)
  // For a package from 09:00 to 12:00, the last two labels are "09:00-12:00" and "09-12". The
  // first label found in `slots` decides, and a package without a match counts as free.
  const labels = [normalizeSlotLabel(venuePackage.name), time, time.replace(/:\d\d/g, '')]
  return slots.get(labels.find(label => label && slots.has(label)) ?? '') ?? false
}

export function pickDefaultPackage(packages: VenuePackage[], wantedIds: VenuePackage['id'][], isTaken: (offer: VenuePackage) => boolean) {
  const free = packages.filter(offer => !isTaken(offer))
  const wanted = wantedIds.flatMap(wantedId => free.find(({ id }) => id === wantedId) ?? [])
  // If every package is taken, this still returns the first one, so the caller must check it
  // again. Only an empty list gives undefined.
  return wanted[0] ?? free[0] ?? packages[0]
}

/** Without a start and an end, a booking is over when the day ends. */
export const areHoursOver = (date: string, { startTime = '', endTime = '' } = {}, now = currentTime()) =>
  dayjs(date).add(toEndMinutes(startTime, endTime), 'minute').valueOf() <= now

/** After this, nobody can use a ticket for that day. A venue without opening hours never closes before midnight. */
export const hasClosed = ({ startTime, endTime }: { startTime?: unknown, endTime?: unknown }, date: string) =>
  areHoursOver(date, { startTime: toClockText(startTime, '09:00'), endTime: toClockText(endTime) })

/** A package without fixed hours lasts as long as the venue is open. */
export function bookedRange(venue: Venue, offer: VenuePackage = {}) {
  const [opens, closes] = [toClockText(venue.startTime, '09:00'), toClockText(venue.endTime, '21:00')]
  return { startTime: toClockText(offer.startTime, opens), endTime: toClockText(offer.endTime, closes) }
}

/**
 * A package that has begun stays until its end. If `now` is left out, undefined is passed on, and
 * `areHoursOver` uses the current time.
 */
export const packagesLeft = (venue: Venue, packages: unknown, kind: DayKind, date: string, now?: number) =>
  packagesOn(packages, kind).filter(offer => !areHoursOver(date, bookedRange(venue, offer), now))

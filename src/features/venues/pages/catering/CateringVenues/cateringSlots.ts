/*
 * Lists a venue's catering slots that aren't over on a day, both free and taken, from its packages
 * or else from its hour marks.
 */
import { dayKinds, type DayKind, type Venue } from '@/features/venues/api/venue'
import type { HourMark } from '@/features/venues/api/venueRent'
import { areHoursOver, normalizeSlotLabel, packagesLeft, packagesOn, packageTakenState, takenSlots } from '@/features/venues/offers'
import { asList } from '@/utils/shapes'

function isOn(label: string, day: DayKind) {
  // A label that names no kind of day fits every day.
  if (/节假|假日/.test(label)) return day === dayKinds.holiday
  return /工作日|调休/.test(label) ? day !== dayKinds.holiday : true
}

/** A label without a time, such as "包厢A-1", is over when the day ends. */
function isLabelOver(label: string, date: string) {
  // "工作日14:00-16:00" gives 14:00 and 16:00. Without a match both stay undefined, and
  // `areHoursOver` uses its defaults.
  const [, startTime, endTime] = /^(?:节?假日|工作日|调休日?)?(\d{1,2}:\d\d|\d\d)-(\d{1,2}:\d\d|\d\d)$/.exec(label) ?? []
  return areHoursOver(date, { startTime, endTime })
}

export function cateringSlots(venue: Venue, day: DayKind, date: string) {
  const { packages, packageList, packageVOList, usedTimeList } = venue
  const taken = takenSlots(usedTimeList)
  const all = [packages, packageList, packageVOList].find(list => Array.isArray(list))
  // This counts packages that are already over too. Late in the day the list is then empty,
  // instead of falling back to the hour marks.
  if (packagesOn(all, day).length) {
    return packagesLeft(venue, all, day, date).map(offer => ({ label: offer.name || '预约类型', taken: packageTakenState(offer, taken) }))
  }
  return asList<HourMark>(usedTimeList)
    .map(({ hour, used }) => ({ label: String(hour ?? '').trim(), taken: used === '1' }))
    .filter(({ label }) => label && isOn(normalizeSlotLabel(label), day) && !isLabelOver(normalizeSlotLabel(label), date))
}

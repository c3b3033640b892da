import type { DayKind, Venue } from '@/api/venue'
import type { HourMark } from '@/api/venueRent'
import { normalizeSlotLabel, packagesOn, packageTakenState, takenSlots } from '@/services/venue/offers'
import { asList } from '@/utils/shapes'

/** Times may say for themselves on which days they count. */
function isOn(label: string, day: DayKind) {
  if (/节假|假日/.test(label)) return day === 2
  return /工作日|调休/.test(label) ? day !== 2 : true
}

/** What can be booked of a private venue on a kind of day, and what is taken: its packages, else its times. */
export function cateringSlots({ packages, packageList, packageVOList, usedTimeList }: Venue, day: DayKind) {
  const taken = takenSlots(usedTimeList)
  const offered = packagesOn([packages, packageList, packageVOList].find(list => Array.isArray(list)), day)
  if (offered.length) return offered.map(offer => ({ label: offer.name || '预约类型', taken: packageTakenState(offer, taken) }))
  return asList<HourMark>(usedTimeList)
    .map(({ hour, used }) => ({ label: String(hour ?? '').trim(), taken: used === '1' }))
    .filter(({ label }) => label && isOn(normalizeSlotLabel(label), day))
}

import { computed, ref, watch, type Ref } from 'vue'
import { useMinute } from '@/composables/useMinute'
import { toast } from '@/platform/dialogs'
import { dayKinds, type DayKind, type Venue, type VenuePackage } from './api/venue'
import {
  bookedRange, areHoursOver, packageHours, packagesLeft, packageTakenState, pickDefaultPackage, type TakenSlots,
} from './offers'
import { overlaps, type BookedTime } from './reservations'

export function usePackageChoice(venue: Readonly<Ref<Venue | undefined>>, date: Readonly<Ref<string>>, day: () => {
  kind?: DayKind
  taken?: TakenSlots
  /** The unpaid booking of this day that the form has made, or is making. A new booking replaces it. */
  held?: BookedTime
}, orderedId: () => VenuePackage['id'] = () => undefined) {
  const minute = useMinute()
  const now = () => minute.value * 60000
  const packages = computed(() =>
    packagesLeft(venue.value ?? {}, venue.value?.packages, day().kind ?? dayKinds.workday, date.value, now()))
  const isMarked = (offer: VenuePackage) => packageTakenState(offer, day().taken ?? new Map())
  const timeOf = (offer: VenuePackage) => ({ ...bookedRange(venue.value ?? {}, offer), reservationDate: date.value })
  function isTaken(offer: VenuePackage) {
    const { held } = day()
    if (!isMarked(offer) || !held || !overlaps(held, timeOf(offer))) return isMarked(offer)
    // The form's own booking marks all packages with some of its hours. Somebody else's booking also marks a package without them.
    return packages.value.some(other => isMarked(other) && !overlaps(held, timeOf(other)) && overlaps(timeOf(other), timeOf(offer)))
  }

  const chosenId = ref<VenuePackage['id']>()
  // What the user has ordered is their choice, even if the app had suggested it.
  watch(orderedId, id => void (id && (chosenId.value = id)), { immediate: true })
  /** The app's choice for this day. It stays if an earlier package becomes free, because the user may have read it. */
  const suggestedId = ref<VenuePackage['id']>()
  const chosen = computed(() => pickDefaultPackage(packages.value, [chosenId.value, suggestedId.value], isTaken))
  watch(date, () => (suggestedId.value = undefined))
  watch(() => day().taken && chosen.value?.id, id => void (id && (suggestedId.value = id)))
  const range = computed(() => bookedRange(venue.value ?? {}, chosen.value))

  return {
    packages, isTaken, chosen, range,
    isDayOver: computed(() => areHoursOver(date.value, range.value, now())),
    choose: (offer: VenuePackage) => isTaken(offer) ? toast('该预约类型已被预约') : void (chosenId.value = offer.id),
    problem() {
      if (!chosen.value) return '请选择预约类型'
      if (isTaken(chosen.value)) return '该预约类型已被预约'
    },
    wishes: computed(() => ({
      ...range.value,
      packageId: chosen.value?.id ?? '',
      packageHour: chosen.value ? packageHours(chosen.value) : 0,
      packageUnitPrice: Number(chosen.value?.unitPrice) || 0,
    })),
  }
}

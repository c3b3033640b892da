import { computed, ref, watch, type Ref } from 'vue'
import { useMinute } from '@/composables/useMinute'
import { toast } from '@/platform/dialogs'
import { dayKinds, type DayKind, type Venue, type VenuePackage } from './api/venue'
import {
  bookedRange, areHoursOver, packageHours, packagesLeft, packageTakenState, pickDefaultPackage, type TakenSlots,
} from './offers'
import { hasSameHours, type BookedTime } from './reservations'

export function usePackageChoice(venue: Readonly<Ref<Venue | undefined>>, date: Readonly<Ref<string>>, day: () => {
  kind?: DayKind
  taken?: TakenSlots
  /** The user's unpaid bookings of this day, which a new booking replaces. */
  own?: BookedTime[]
}) {
  const minute = useMinute()
  const now = () => minute.value * 60000
  const packages = computed(() =>
    packagesLeft(venue.value ?? {}, venue.value?.packages, day().kind ?? dayKinds.workday, date.value, now()))
  const isOwn = (offer: VenuePackage) =>
    Boolean(day().own?.some(booking => hasSameHours(booking, bookedRange(venue.value ?? {}, offer))))
  const isTaken = (offer: VenuePackage) => packageTakenState(offer, day().taken ?? new Map()) && !isOwn(offer)

  const chosenId = ref<VenuePackage['id']>()
  /** The app's choice for this day. It stays if an earlier package becomes free, because the user may have read it. */
  const suggestedId = ref<VenuePackage['id']>()
  /** True if the app knew of no unpaid bookings of the user when it made this choice. */
  const isGuess = ref(true)
  const chosen = computed(() => pickDefaultPackage(
    packages.value, [chosenId.value, suggestedId.value, packages.value.find(isOwn)?.id], isTaken,
  ))
  watch(date, () => (suggestedId.value = undefined))
  watch(() => day().taken && chosen.value?.id, (id) => {
    if (!id) return
    suggestedId.value = id
    isGuess.value = !day().own?.length
  })
  const range = computed(() => bookedRange(venue.value ?? {}, chosen.value))

  return {
    packages, isTaken, chosen, range,
    isSuggested: () => Boolean(chosen.value) && chosen.value!.id !== chosenId.value && isGuess.value,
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

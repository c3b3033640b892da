/*
 * Keeps an address form's position, district and street in step. A new position leads to a lookup
 * of its district, the district to its list of streets, and that list decides whether the form's
 * street may stay. The results arrive through watchers, which write into the form that the caller
 * passed in.
 */
import { computed, watch } from 'vue'
import {
  getAddressByLocation, listAreaStreet, type AreaStreet, type ReverseGeocodeResult, type UserAddress,
} from '@/api/address'
import { useLoader } from '@/composables/useLoader'
import type { Position } from '@/platform/position'

const noArea = { areaCode: '', areaName: '', streetCode: '', streetName: '' }

export const newAddress = (): UserAddress => ({
  address: '', doorNumber: '', addressLongitude: '', addressLatitude: '',
  ...noArea,
  contactPerson: '', addressTitle: '', contactPhone: '', addressLabel: '', isDefault: '0',
})

export interface FoundPlace extends Position {
  address: string
}

/** Where the address lies: its position, and the district and street that follow from it. */
export function useAddressPlace(form: UserAddress) {
  const position = computed((): Position | undefined => {
    // An empty coordinate turns into 0 and unreadable text into NaN; either one leaves the form
    // without a position.
    const [longitude, latitude] = [form.addressLongitude, form.addressLatitude].map(Number)
    return longitude && latitude ? { longitude, latitude } : undefined
  })

  // Without a district nothing is requested, and the empty list clears the street.
  const { data: streets, load: loadStreets } = useLoader(async () => form.areaCode ? listAreaStreet(form.areaCode) : [])
  // One match is enough: if only the name agrees, the list's code replaces the form's.
  const isChosen = ({ streetCode, streetName }: AreaStreet) => streetCode === form.streetCode || streetName === form.streetName
  function chooseStreet({ streetCode, streetName }: AreaStreet) {
    Object.assign(form, { streetCode, streetName })
  }
  // Only a street on the district's list stays.
  watch(streets, list => chooseStreet(list?.find(isChosen) ?? { streetCode: '', streetName: '' }))

  function setArea({ areaCode = '', areaName, district = '', streetCode = '', streetName = '' }: ReverseGeocodeResult) {
    // The street has to be in the form before the list arrives, since the watcher looks for it
    // there.
    Object.assign(form, { areaCode, areaName: areaName || district, streetCode, streetName })
    return loadStreets()
  }
  const { data: area, load: findArea } = useLoader(getAddressByLocation)
  watch(area, found => found && setArea(found))

  function moveTo({ longitude, latitude }: Position) {
    Object.assign(form, { addressLongitude: longitude, addressLatitude: latitude })
  }

  // A saved district needs only its streets; the lookup by position is for an address that has
  // coordinates but no district.
  if (form.areaCode) loadStreets()
  else if (position.value) findArea(position.value)

  return {
    position, streets, isChosen, chooseStreet, setArea, moveTo,
    /** A place from the map or a search; its district is asked for, and that of the former place counts no more. */
    choosePlace({ address, ...position }: FoundPlace) {
      moveTo(position)
      // Emptied before the lookup, so that a failed one can't leave the old district beside the
      // new address.
      Object.assign(form, noArea, { address })
      findArea(position)
    },
  }
}

import { computed, watch } from 'vue'
import {
  getAddressByLocation, listAreaStreet, type AreaStreet, type ReverseGeocodeResult, type UserAddress,
} from '@/api/address'
import type { Position } from '@/platform/position'
import { useLoader } from './useLoader'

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
    const [longitude, latitude] = [form.addressLongitude, form.addressLatitude].map(Number)
    return longitude && latitude ? { longitude, latitude } : undefined
  })
  /** The calls that are still looking up the place. */
  let finding = Promise.resolve()

  const { data: streets, load: loadStreets } = useLoader(async () => form.areaCode ? listAreaStreet(form.areaCode) : [])
  const isChosen = ({ streetCode, streetName }: AreaStreet) => streetCode === form.streetCode || streetName === form.streetName
  function chooseStreet({ streetCode, streetName }: AreaStreet) {
    Object.assign(form, { streetCode, streetName })
  }
  // Only a street on the district's list stays.
  watch(streets, list => chooseStreet(list?.find(isChosen) ?? { streetCode: '', streetName: '' }), { flush: 'sync' })

  // Each place is looked up once: the user may have chosen another of its streets since.
  const { data: area, load: findArea } = useLoader(async (position?: Position, known?: ReverseGeocodeResult) =>
    known ?? (position && getAddressByLocation(position)), undefined, { once: true })
  watch(area, (found) => {
    if (!found) return
    const { areaCode = '', areaName, district = '', streetCode = '', streetName = '' } = found
    Object.assign(form, { areaCode, areaName: areaName || district, streetCode, streetName })
    finding = loadStreets()
  }, { flush: 'sync' })

  if (form.areaCode) finding = loadStreets()
  else if (position.value) finding = findArea(position.value)

  /** The address to which the position belongs. */
  let placed = form.address

  return {
    position, streets, isChosen, chooseStreet,

    /** The address and the position have come from the same record. */
    settle: () => void (placed = form.address),

    /** Takes a place from the map or a search, and looks up its district if that isn't known. */
    choosePlace({ address, longitude, latitude }: FoundPlace, known?: ReverseGeocodeResult) {
      const position = { longitude, latitude }
      placed = address
      Object.assign(form, noArea, { address, addressLongitude: longitude, addressLatitude: latitude })
      finding = findArea(position, known)
    },

    /** Drops the position if the user has written another address by hand. Words added after the address don't matter. */
    forgetFormerPlace() {
      if (!position.value || (placed && form.address?.startsWith(placed))) return
      placed = ''
      Object.assign(form, noArea, { addressLongitude: '', addressLatitude: '' })
      void findArea()
      finding = loadStreets()
    },

    /** Waits until the district and the streets of the place are known. */
    async found() {
      for (let known; known !== finding;) await (known = finding)
    },
  }
}

import { computed, watch } from 'vue'
import {
  getAddressByLocation, listAreaStreet, type AreaStreet, type ReverseGeocodeResult, type UserAddress,
} from '@/api/address'
import { toPosition, type Position } from '@/platform/position'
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

export function useAddressPlace(form: UserAddress) {
  const position = computed(() => toPosition(form.addressLongitude, form.addressLatitude))
  let finding = Promise.resolve()

  const { data: streets, load: loadStreets } = useLoader(async () => form.areaCode ? listAreaStreet(form.areaCode) : [])
  const isChosen = ({ streetCode, streetName }: AreaStreet) => streetCode === form.streetCode || streetName === form.streetName
  function chooseStreet({ streetCode, streetName }: AreaStreet) {
    Object.assign(form, { streetCode, streetName })
  }
  watch(streets, list => chooseStreet(list?.find(isChosen) ?? { streetCode: '', streetName: '' }), { flush: 'sync' })

  const { data: area, load: findArea } = useLoader(async (position?: Position, known?: ReverseGeocodeResult) =>
    known ?? (position && getAddressByLocation(position)), undefined, { loadOnce: true })
  watch(area, (found) => {
    if (!found) return
    const { areaCode = '', areaName, district = '', streetCode = '', streetName = '' } = found
    Object.assign(form, { areaCode, areaName: areaName || district, streetCode, streetName })
    finding = loadStreets()
  }, { flush: 'sync' })

  if (form.areaCode) finding = loadStreets()
  else if (position.value) finding = findArea(position.value)

  let placeAddress = form.address

  return {
    position, streets, isChosen, chooseStreet,

    /** Call this after filling the form with a stored record. */
    keepPlace: () => void (placeAddress = form.address),

    choosePlace({ address, longitude, latitude }: FoundPlace, known?: ReverseGeocodeResult) {
      const position = { longitude, latitude }
      placeAddress = address
      Object.assign(form, noArea, { address, addressLongitude: longitude, addressLatitude: latitude })
      finding = findArea(position, known)
    },

    forgetFormerPlace() {
      if (!position.value || (placeAddress && form.address?.startsWith(placeAddress))) return
      placeAddress = ''
      Object.assign(form, noArea, { addressLongitude: '', addressLatitude: '' })
      void findArea()
      finding = loadStreets()
    },

    async awaitPlace() {
      let awaited: Promise<void>
      do {
        awaited = finding
        await awaited
      } while (awaited !== finding) // after the district, its streets load
    },
  }
}

/*
 * Keeps the address, position, district and street of a form consistent. Choosing a place writes
 * its position and starts a lookup of the district, whose answer fills the form and in turn loads
 * the streets. Typing an address that no longer fits the place clears all of these. The lookups
 * share `finding`, so a caller can wait for the whole chain before it reads the form.
 */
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

/**
 * The name can't contain an ending such as 省 or 市, so a match stops at the first one instead of
 * swallowing the next area.
 */
const areaName = '[^省市区县路街道号\\d]+?'
/**
 * The rest needs at least one character. So 杭州市滨江区 gives the city 杭州市 and the street 滨江区, not a
 * district with an empty street.
 */
const addressPattern =
  new RegExp(`^(${areaName}(?:省|自治区|特别行政区))?(${areaName}(?:市|自治州|地区|盟))?(${areaName}[^小社][区县市旗])?(.+)`)
/** Finds the province, the city and the district at the beginning of an address, and the rest. Missing parts are empty. */
export function splitAddress(address: string) {
  const [, province = '', city = '', district = '', street = ''] = addressPattern.exec(address) ?? []
  return { province, city, district, street }
}

const withoutBlanks = (text = '') => text.replace(/\s/g, '')

/** Returns whether the typed address still begins with that of the chosen place. Its province, city or district may be left out. */
export function isStillAt(placeAddress: string, typed?: string) {
  const { street, ...areas } = splitAddress(withoutBlanks(placeAddress))
  let rest = withoutBlanks(typed)
  // The areas come in the order province, city, district, and each is cut off only if the typed
  // text has it at this point. A different district stays in front of the street, so the
  // comparison fails.
  for (const area of Object.values(areas)) if (rest.startsWith(area)) rest = rest.slice(area.length)
  // Each text starts with an empty street, so a place without an address has to be ruled out
  // first.
  return Boolean(street) && rest.startsWith(street)
}

export function useAddressPlace(form: UserAddress) {
  const position = computed(() => toPosition(form.addressLongitude, form.addressLatitude))
  // The newest lookup. Each new one must be assigned here, or `awaitPlace` doesn't wait for it.
  let finding = Promise.resolve()

  const { data: streets, load: loadStreets } = useLoader(
    async () => form.areaCode ? listAreaStreet(form.areaCode) : [], { loadLater: true },
  )
  const isChosen = ({ streetCode, streetName }: AreaStreet) => streetCode === form.streetCode || streetName === form.streetName
  function chooseStreet({ streetCode, streetName }: AreaStreet) {
    Object.assign(form, { streetCode, streetName })
  }
  // A street that the new list also has, by code or by name, stays chosen and takes both values
  // from the list. Otherwise both are cleared.
  watch(streets, list => chooseStreet(list?.find(isChosen) ?? { streetCode: '', streetName: '' }), { flush: 'sync' })

  // A result that the caller already has saves the request. Without a position there is no request
  // either, and the watcher ignores the missing result.
  const { data: area, load: findArea } = useLoader(async (position?: Position, known?: ReverseGeocodeResult) =>
    known ?? (position && getAddressByLocation(position)), { loadOnce: true, loadLater: true })
  // Runs synchronously, so that `finding` is already the loading of the streets when `awaitPlace`
  // compares it.
  watch(area, (found) => {
    if (!found) return
    const { areaCode = '', areaName, district = '', streetCode = '', streetName = '' } = found
    Object.assign(form, { areaCode, areaName: areaName || district, streetCode, streetName })
    finding = loadStreets()
  }, { flush: 'sync' })

  // A stored district needs only its streets; a position without a district needs the whole
  // lookup.
  if (form.areaCode) finding = loadStreets()
  else if (position.value) finding = findArea(position.value)

  // The address that the current position belongs to, unlike `form.address`, which the user can
  // edit.
  let placeAddress = form.address

  return {
    position, streets, chooseStreet,

    /** Call this after filling the form with a stored record. */
    keepPlace: () => void (placeAddress = form.address),

    choosePlace({ address, longitude, latitude }: FoundPlace, known?: ReverseGeocodeResult) {
      const position = { longitude, latitude }
      placeAddress = address
      // The former district is cleared at once, so it doesn't stand beside the new position while
      // the lookup runs.
      Object.assign(form, noArea, { address, addressLongitude: longitude, addressLatitude: latitude })
      finding = findArea(position, known)
    },

    forgetFormerPlace() {
      if (!position.value || isStillAt(placeAddress, form.address)) return
      placeAddress = ''
      Object.assign(form, noArea, { addressLongitude: '', addressLatitude: '' })
      void findArea()
      // The area code is empty now, so this gives an empty list without a request.
      finding = loadStreets()
    },

    async awaitPlace() {
      let awaited: Promise<void>
      do {
        // The user may also choose another place during the wait, so the loop ends only if the
        // awaited lookup is still the newest.
        awaited = finding
        await awaited
      } while (awaited !== finding) // after the district, its streets load
    },
  }
}

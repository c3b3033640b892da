import { getAddressByLocation, searchAddress, type ReverseGeocodeResult } from '@/api/address'
import { quietly } from '@/api/failures'
import { splitAddress } from '@/composables/useAddressPlace'
import { fullAddress, type Place } from '@/platform/map'
import { listPlacesAt, searchPlaces } from '@/platform/map/placeSearch'
import { toPosition, type Position } from '@/platform/position'

/** As in `listPlacesAt`, the area is the address, and only the rest is the name, because forms take the name for the details. */
async function describePosition({ longitude, latitude }: Position): Promise<Place[]> {
  const found: Partial<ReverseGeocodeResult> = await getAddressByLocation({ longitude, latitude }) ?? {}
  const { province, city, district, street } = splitAddress(found.address ?? '')
  const area = province + city + district || found.areaName || found.district || ''
  return [{ name: street || '地图选点', address: area, longitude, latitude }]
}

async function searchOnServer(keyword: string, region: string): Promise<Place[]> {
  const found = await searchAddress({ keyword, pageIndex: 1, pageSize: 3, ...(region && { region }) })
  return found.flatMap(({ title, address = '', location }) => {
    const position = toPosition(location?.lng, location?.lat)
    return position ? { name: title || address, address, ...position } : []
  })
}

/**
 * The map's search can be blocked, and it has a daily quota. Then the app's own server finds the places. It finds fewer of them, so the app
 * still waits for the map's search if that is only slow.
 */
export function createPlaceFinder() {
  let isMapLost = false
  let region = ''

  async function find(keyword: string, centre: Position) {
    const fromMap = keyword ? searchPlaces(keyword, centre) : listPlacesAt(centre)
    fromMap.then(() => (isMapLost = false), () => (isMapLost = true))
    try {
      if (!isMapLost) return await fromMap
    } catch (error) {
      console.warn('no answer from the map\'s search', error)
    }
    const fromServer = quietly(() => keyword ? searchOnServer(keyword, region) : describePosition(centre))
    // The map's search may work again.
    return Promise.any([fromMap, fromServer.then(places => places.length ? places : fromMap)]).catch(() => fromServer)
  }

  /** Without a keyword, it finds the places at the centre. */
  return async (keyword: string, centre: Position) => {
    const places = await find(keyword, centre)
    if (!keyword && places.length) region = splitAddress(fullAddress(places[0])).city
    return places
  }
}

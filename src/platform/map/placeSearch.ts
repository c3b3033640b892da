/*
 * Asks the map provider's web service for places, either at a position or by keywords near one.
 * Both searches go through callMapService, which checks the reply, and toPlace then turns each
 * found entry into a Place. Missing texts arrive as empty lists, so the parts of an address pass
 * through join, where flattening drops them.
 */
import { envConfig } from '@/envConfig'
import { http } from '../http'
import type { Position } from '../position'
import type { Place } from '.'

/** If a text is missing, the map provider sends an empty list. */
type Text = string | []

interface FoundPlace {
  name: string
  address: Text
  /** "longitude,latitude" */
  location: string
  pname?: Text
  cityname?: Text
  adname?: Text
}

interface Reply {
  /** "1" means success. */
  status: '0' | '1'
  info: string
  pois: FoundPlace[]
  regeocode: {
    addressComponent: {
      province: Text
      city: Text
      district: Text
      township: Text
      streetNumber: { street: Text, number: Text }
    }
    pois: FoundPlace[]
  }
}

async function callMapService(path: string, params: object) {
  const { MAP_SEARCH_URL, MAP_SEARCH_KEY } = envConfig
  const reply = await http({ url: `${MAP_SEARCH_URL}/${path}`, data: { key: MAP_SEARCH_KEY, ...params }, timeout: 10000 }).reply
  const body: Reply = JSON.parse(reply.text)
  // The request itself can succeed while the service refuses it, so the status in the body
  // decides, and callers don't get a refused reply.
  if (body.status !== '1') throw new Error(`place search refused: ${body.info}`)
  return body
}

/** Removes repeated names, because Shanghai, for example, is both a province and a city. */
const join = (...texts: (Text | undefined)[]) => [...new Set(texts.flat())].join('')
/**
 * Longitude comes first, as in the location of a reply: 121.5 and 31.2 give
 * "121.500000,31.200000".
 */
const format = ({ longitude, latitude }: Position) => `${longitude.toFixed(6)},${latitude.toFixed(6)}`

/**
 * listPlacesAt hands in the area of its position. Otherwise the area is joined from the place's
 * own fields.
 */
function toPlace({ name, address, location, pname, cityname, adname }: FoundPlace, area = join(pname, cityname, adname)): Place {
  const [longitude, latitude] = location.split(',').map(Number)
  return { name, address: area + join(address), longitude, latitude }
}

export async function listPlacesAt(position: Position): Promise<Place[]> {
  const { regeocode } = await callMapService('geocode/regeo', { location: format(position), extensions: 'all' })
  const { province, city, district, township, streetNumber } = regeocode.addressComponent
  const area = join(province, city, district)
  const { longitude, latitude } = position
  // Without a street or number, the township becomes the name, and failing that a fixed text, so
  // the name is never empty.
  const name = join(streetNumber.street, streetNumber.number) || join(township) || '地图选点'
  // The position itself comes first, with the caller's exact coordinates instead of the rounded
  // ones that were sent.
  return [{ name, address: area, longitude, latitude }, ...regeocode.pois.map(place => toPlace(place, area))]
}

export async function searchPlaces(keywords: string, near: Position) {
  const { pois } = await callMapService('place/around', {
    keywords, location: format(near), radius: 50000, sortrule: 'distance', offset: 20,
  })
  return pois.map(place => toPlace(place))
}

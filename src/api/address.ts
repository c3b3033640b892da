/*
 * Sends the calls for a user's saved addresses, for finding places and streets, and for picking
 * fields out of a text. It also turns an address into one line of text: `formatServiceAddress`
 * joins what `addressParts` returns, and that leaves out a street or door which the address
 * already contains. The text functions work on the record alone and make no calls.
 */
import type { Position } from '@/platform/position'
import { asList } from '@/utils/shapes'
import { path, request, requestData, requestList, requestRecord } from './request'

export interface UserAddress {
  id?: string
  address: string
  /** Building, floor and door. */
  doorNumber: string
  /** The position, in the coordinates of Chinese maps (GCJ-02). If it isn't known, it is an empty text. */
  addressLongitude: number | string
  addressLatitude: number | string
  areaCode: string
  areaName: string
  streetCode: string
  streetName: string
  contactPerson: string
  /** A value of the dictionary "address_title". */
  addressTitle: string
  contactPhone: string
  /** A value of the dictionary "address_label", or empty. */
  addressLabel: string
  /** "1" marks the default address. */
  isDefault: string
}

/**
 * Declaration merging adds this event to the platform's own list, so its senders and listeners are
 * type-checked. It produces no code.
 */
declare module '@/platform/appEvents' {
  interface AppEvents {
    /** The user has picked this address for an appointment. */
    getAddressInfo: (address: UserAddress) => void
  }
}

export interface ReverseGeocodeResult {
  longitude: number | string
  latitude: number | string
  address: string
  recommendAddress?: string
  areaCode?: string
  areaName?: string
  district?: string
  streetCode?: string
  streetName?: string
}

export interface AreaStreet {
  streetCode: string
  streetName: string
}

export interface PlaceSearchResult {
  title: string
  address: string
  location: { lng: number | string, lat: number | string }
}

const addressUrl = '/app/userAddressManage'

export const listUserAddressManage = () => requestList<UserAddress>({ url: `${addressUrl}/list` })
export const getUserAddressManage = (id: string) => requestRecord<UserAddress>({ url: path`/app/userAddressManage/${id}` })
export const addUserAddressManage = (data: UserAddress) => request({ url: `${addressUrl}/add`, method: 'post', data })
/**
 * `data` may hold just some fields. Through `latest`, the stored record can be read right before
 * the change is sent.
 */
export const updateUserAddressManage = (data: Partial<UserAddress>) =>
  request({ url: addressUrl, method: 'put', data, latest: getUserAddressManage })
export const delUserAddressManage = (id: string) => request({ url: path`/app/userAddressManage/${id}`, method: 'delete' })

/**
 * Takes just the two coordinates out of the position, so none of its other fields are sent.
 */
export const getAddressByLocation = ({ longitude, latitude }: Position) =>
  requestData<ReverseGeocodeResult>({ url: `${addressUrl}/getAddressByLocation`, params: { longitude, latitude } })

export const listAreaStreet = (districtCode: string) =>
  requestList<AreaStreet>({ url: '/app/areaStreet/list', params: { districtCode } })

/**
 * The places sit one level deeper than in other lists, in a `data` field inside the answer's data.
 */
export async function searchAddress(params: { keyword: string, pageIndex: number, pageSize: number, region?: string }) {
  const found = await requestData<{ data?: PlaceSearchResult[] }>({ url: `${addressUrl}/searchAddress`, params })
  return asList<PlaceSearchResult>(found?.data)
}

/**
 * A POST that is marked as read-only. Callers must expect that the whole answer or a single field
 * is missing.
 */
export const extractFields = <Name extends string>(content: string, fields: readonly Name[]) =>
  requestData<Record<string, string>>({ url: '/app/agent/extractFields', method: 'post', data: { content, fields }, isReadOnly: true }) as
    Promise<Partial<Record<Name, string>> | undefined>

export const isDefaultAddress = ({ isDefault }: UserAddress) => isDefault === '1'

/**
 * The door must be a whole number at the end, not part of a longer one: "3栋201" ends with door
 * "201", but not with "01", because a "2" precedes it. In "幸福路12号", "12号" is the number on the
 * street, so a door "12号" still has to be added.
 */
function endsWithDoor(place: string, door: string) {
  const before = place.slice(0, -door.length)
  return place.endsWith(door) && !/[\da-z一二三四五六七八九十百-]$/i.test(before) && !/[路街道巷弄]\d+号?$/.test(place)
}

/**
 * Missing fields become empty texts and drop out. An empty street counts as included, since every
 * text includes the empty one.
 */
export function addressParts({ address, streetName, doorNumber }: Partial<UserAddress>) {
  const [place, street, door] = [address, streetName, doorNumber].map(text => String(text ?? '').trim())
  return [place, !place.includes(street) && street, !endsWithDoor(place, door) && door].filter(Boolean) as string[]
}

export const formatServiceAddress = (address: Partial<UserAddress>) => addressParts(address).join(' ')

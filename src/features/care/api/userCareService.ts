import { createMissingError } from '@/api/failures'
import { findRow } from '@/api/findRow'
import { path, request, requestPage, type PageRequest } from '@/api/request'

/** A record without any of these is about a thing to rent. */
export const careServiceTypes = { pickup: '3' }

/** `offered` things can be rented, and `wanted` things are what the resident needs. */
export const serviceCycles = { offered: '1', wanted: '2' }

/** A resident's request for help with a child, or an offer or a search for something to rent. */
export interface UserCareService {
  id?: string
  contactName: string
  phone: string
  /** One of `careServiceTypes`. */
  careServiceType?: string
  caredPersonName?: string
  caredPersonAge?: number | string
  pickUpAddress?: string
  dropOffAddress?: string
  /** As "YYYY年MM月DD日 HH:mm". */
  careTime?: string
  /** Ids of pictures, joined by commas. */
  childPhoto: string
  remark: string
  /** One of `serviceCycles`. */
  serviceCycle?: string
  status?: string
}

const url = '/app/userCareServices'

export const listUserCareServices = (params: PageRequest) => requestPage<UserCareService>({ url: `${url}/list`, params })
export const addUserCareService = (data: Partial<UserCareService>) => request({ url, method: 'post', data })
/** The server has no call for a single request, so this searches the list. */
async function getUserCareService(id: string) {
  const record = await findRow(listUserCareServices, record => record.id === id)
  if (!record) throw createMissingError()
  return record
}
export const updateUserCareService = (data: Partial<UserCareService>) =>
  request({ url, method: 'put', data, latest: getUserCareService })
export const deleteUserCareService = (id: string) => request({ url: path`/app/userCareServices/${id}`, method: 'delete' })

import { findRow } from '@/api/findRow'
import { path, createMissingError, request, requestPage, type PageRequest } from '@/api/request'

/** A resident's request for help with a child, or an offer or a search for something to rent. */
export interface UserCareService {
  id?: string
  contactName: string
  phone: string
  /** "3" if a child should be fetched. It is missing for things to rent. */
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
  /** "1" if the resident offers the thing, "2" if they need it. */
  serviceCycle?: string
  status?: string
}

const url = '/app/userCareServices'

export const listUserCareServices = (params: PageRequest) => requestPage<UserCareService>({ url: `${url}/list`, params })
export const addUserCareService = (data: UserCareService) => request({ url, method: 'post', data })
/** The server has no call for a single request, so this searches the list. */
async function getUserCareService(id: string) {
  const record = await findRow(listUserCareServices, record => record.id === id)
  if (!record) throw createMissingError()
  return record
}
export const updateUserCareService = (data: Partial<UserCareService>) =>
  request({ url, method: 'put', data, latest: getUserCareService })
export const deleteUserCareService = (id: string) => request({ url: path`/app/userCareServices/${id}`, method: 'delete' })

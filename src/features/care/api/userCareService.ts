import { findRow } from '@/api/findRow'
import { path, recordMissing, request, requestPage, type PageRequest } from '@/api/request'

/** What a resident asks the service for: a child to be fetched from school, or baby things to rent. */
export interface UserCareService {
  id?: string
  contactName: string
  phone: string
  /** "3" to fetch a child; things to rent have none. */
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
  /** "1" something to rent out, "2" something wanted. */
  serviceCycle?: string
  status?: string
}

const url = '/app/userCareServices'

export const listUserCareServices = (params: PageRequest) => requestPage<UserCareService>({ url: `${url}/list`, params })
export const addUserCareService = (data: UserCareService) => request({ url, method: 'post', data })
/** No call answers a single one. */
async function getUserCareService(id: string) {
  const record = await findRow(listUserCareServices, record => record.id === id)
  if (!record) throw recordMissing()
  return record
}
export const updateUserCareService = (data: Partial<UserCareService>) =>
  request({ url, method: 'put', data, latest: getUserCareService })
export const deleteUserCareService = (id: string) => request({ url: path`/app/userCareServices/${id}`, method: 'delete' })

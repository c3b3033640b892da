/*
 * Wraps the requests for the user's cars: a list in pages, and one car to read, save or delete by
 * its id.
 */
import { path, request, requestPage, requestRecord } from '@/api/request'
import { writeBack } from '@/utils/answer'

export interface UserVehicle {
  id?: string
  licensePlate: string
  /** "1" for the user's default car, else "0". */
  isDefault: string
  /** One of `approvalStates`. */
  status?: string
  communityId: string
  houseId: string
}

const url = '/app/userVehicle'

export const listUserVehicles = (params: { pageNum: number, pageSize: number }) => requestPage<UserVehicle>({ url: `${url}/list`, params })
export const getUserVehicle = (id: string) => requestRecord<UserVehicle>({ url: path`/app/userVehicle/${id}` })
/**
 * A car with an `id` is changed with PUT; one without is new and goes out with POST.
 */
export const saveUserVehicle = (data: UserVehicle) => request({ url, method: data.id ? 'put' : 'post', data: writeBack(data) })
export const deleteUserVehicle = (id: string) => request({ url: path`/app/userVehicle/${id}`, method: 'delete' })

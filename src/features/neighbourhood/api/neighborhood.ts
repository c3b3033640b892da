/*
 * Lists neighbourhoods around a position, and binds the user to one or releases them from it. Both
 * changes name the neighbourhood by its id in the address and send no body.
 */
import { path, request, requestList } from '@/api/request'

export interface Neighborhood {
  id: string
  communityName: string
  areaCode: string
}

export const getNeighborhoodsByDistance = (params: { longitude: number, latitude: number, areaCode?: string }) =>
  requestList<Neighborhood>({ url: '/app/userNeighborhood/getNeighborhoodsByDistance', params })
export const joinNeighborhood = (id: string) => request({ url: path`/app/userNeighborhood/bind/${id}`, method: 'post' })
export const leaveNeighborhood = (id: string) => request({ url: path`/app/userNeighborhood/unbind/${id}`, method: 'delete' })

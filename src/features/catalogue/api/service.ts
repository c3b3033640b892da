/*
 * Holds the requests behind the catalogue of services: offerings, their reviews, the user's
 * favourites and the booking of an appointment. Lists come in pages. Favourites are of two kinds,
 * services and prepaid cards, which the server lists at separate addresses; both end up as
 * `Favorite`, so one view can show them.
 */
import { request, requestData, requestPage, type PageRequest } from '@/api/request'
import type { ServiceOffering, ServiceReview } from '@/api/service'

export interface AppointmentForm {
  menuId?: string
  serviceMenuName?: string
  serviceId?: string
  serviceName?: string
  prepayment?: number
  contactPerson: string
  contactPhone: string
  address: string
  /** "YYYY年MM月DD日 HH:mm" */
  appointmentTime: string
}

/** `menuId` is the id of an entry in the catalogue, such as cleaning. */
export const queryServiceInfoList = (query: PageRequest & { menuId?: string, communityId: string }) =>
  requestPage<ServiceOffering>({ url: '/app/service/queryServiceInfoList', params: query }, { endsEmpty: true })

/**
 * All reviews are asked for with the Chinese word, whereas the counts below use the key `all`.
 */
export const getServiceCommentList = (query: PageRequest & { menuId: string, type: '全部' | 'good' | 'bad' }) =>
  requestPage<ServiceReview>({ url: '/app/biz/benefit/userOrder/serviceCommentList', params: query })

/**
 * The counts are strings, so convert them before adding or comparing.
 */
export const getServiceCommentStarCount = (menuId: string) =>
  requestData<Record<'all' | 'good' | 'bad', string>>({ url: '/app/biz/benefit/userOrder/serviceCommentStarCount', params: { menuId } })

export const addUserFavorite = (serviceId: string) =>
  request({ url: '/app/userFavorite', method: 'post', data: { serviceId } })

/**
 * Goes by the id of the service, as `addUserFavorite` does, not by the id of the favourite.
 */
export const deleteUserFavorite = (serviceId: string) =>
  request({ url: '/app/userFavorite/deleteUserFavorite', params: { serviceId } })

export interface Favorite extends Partial<ServiceOffering> {
  id: string
  title: string
  coverImageUrl: string
  price?: number | string
  /** Only prepaid cards have a `packageName`. */
  packageName?: string
  coverImage?: string
}

export const listFavoriteServices = (page: PageRequest) =>
  requestPage<Favorite>({ url: '/app/service/queryServiceInfoListByFavorite', params: page })

/**
 * Cards name their fields differently. A row with `packageName` "A" and no `coverImage` gets the
 * title "A" and an empty `coverImageUrl`, so both fields are strings as `Favorite` demands.
 */
export async function listFavoritePackages(page: PageRequest) {
  const answer = await requestPage<Favorite>({ url: '/app/service/queryPackageListByFavorite', params: { type: 'package', ...page } })
  return {
    ...answer, rows: answer.rows.map((row): Favorite => ({ ...row, title: row.packageName ?? '', coverImageUrl: row.coverImage ?? '' })),
  }
}

export const addUserAppointmentOrder = (data: AppointmentForm) =>
  request({ url: '/app/userOrder/addUserAppointmentOrder', method: 'post', data })

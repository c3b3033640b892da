import { path, request, requestData, requestList, requestPage, requestRecord, type PageRequest } from './request'

/** An entry of the service catalogue. */
export interface ServiceMenu {
  id: string
  /** "0" at the top level. */
  parentId: string
  menuName: string
  menuRoute: string
  menuType: string
  iconUrl: string
  enabled: string
  appId?: string
  originalId?: string
  badgeType?: string
  /** Comes from the home configuration, not from the user. */
  default?: true
}

/** A price of a service, by what it buys. */
export interface ServiceCharge {
  id: string
  chargesKey: string
  /** In yuan, as a text. */
  chargesValue: string
}

interface ServiceMedia {
  fileUrl: string
  /** "video", or anything else for a picture; without it the address tells. */
  type?: string
}

/** A service that can be booked. Lists send the fields that they show. */
export interface ServiceOffering {
  id: string
  title: string
  overview?: string
  /** A picture or a video. */
  coverImageUrl: string
  serviceSources?: ServiceMedia[]
  menuId: string
  menuName: string
  charges?: ServiceCharge[]
  prepayment?: number
  monthSales?: number
  serviceAreaScopeText?: string
  /** Tags, joined by commas. */
  icon?: string
  feeDescription?: string
  description?: { descriptionInfo?: string }
  favorite?: boolean
  /** "N" when it has been taken off the shelf. */
  enabled?: string
  /** The provider's customer-service chat. */
  enterpriseId?: string
  customerServiceLink?: string
  unionPayDiscountEnabled?: string
  /** "Y" when visits are booked from the provider's own slots. */
  stockControlEnabled?: string
}

/** The chosen price with what the booking page needs of its service. */
export interface ServicePurchaseInfo extends ServiceCharge {
  selected: true
  title: string
  /** The cover. */
  imgUrl: string
  serviceId: string
  unionPayDiscountEnabled: string
}

/** A visit that is asked for without paying at once. */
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

/** What a resident wrote after a visit. */
export interface ServiceReview {
  nickName: string
  commentTime: string
  /** 0 to 5. */
  ratingStars: number
  serviceMenuName?: string
  /** Values of the dictionary "service_comment_tag", joined by commas. */
  commentTags?: string
  commentContent?: string
}

export const queryServiceMenuList = (params?: { communityId?: string }) =>
  requestList<ServiceMenu>({ url: '/app/service/queryServiceMenuList', params })

/** The menu of the me tab. */
export const getMyAppMenuList = () => requestList<ServiceMenu>({ url: '/myAppMenuList' })

/** The services of a menu, or of all menus, that a community is offered. */
export const queryServiceInfoList = (query: PageRequest & { menuId?: string, communityId: string }) =>
  requestPage<ServiceOffering>({ url: '/app/service/queryServiceInfoList', params: query })

export const queryServiceInfoById = (id: string, options?: { showErrorToast: boolean }) =>
  requestRecord<ServiceOffering>({ url: path`/app/service/queryServiceInfoById/${id}`, ...options })

export const getServiceCommentList = (query: PageRequest & { menuId: string, type: '全部' | 'good' | 'bad' }) =>
  requestPage<ServiceReview>({ url: '/app/biz/benefit/userOrder/serviceCommentList', params: query })

/** How many reviews each filter finds. */
export const getServiceCommentStarCount = (menuId: string) =>
  requestData<Record<'all' | 'good' | 'bad', number>>({ url: '/app/biz/benefit/userOrder/serviceCommentStarCount', params: { menuId } })

export const addUserFavorite = (serviceId: string) =>
  request({ url: '/app/userFavorite', method: 'post', data: { serviceId } })

export const deleteUserFavorite = (serviceId: string) =>
  request({ url: '/app/userFavorite/deleteUserFavorite', params: { serviceId } })

/** A service or a card package that the user likes. */
export interface Favorite extends Partial<ServiceOffering> {
  id: string
  title: string
  coverImageUrl: string
  price?: number | string
  /** Only a card package has one. */
  packageName?: string
  coverImage?: string
}

export const listFavoriteServices = (page: PageRequest) =>
  requestPage<Favorite>({ url: '/app/service/queryServiceInfoListByFavorite', params: page })

/** All of them at once. */
export async function listFavoritePackages({ pageNum }: PageRequest) {
  if (pageNum > 1) return []
  const params = { type: 'package', pageSize: 100, pageNum }
  const { rows } = await requestPage<Favorite>({ url: '/app/service/queryPackageListByFavorite', params })
  return (rows ?? []).map((row): Favorite => ({ ...row, title: row.packageName ?? '', coverImageUrl: row.coverImage ?? '' }))
}

export const addUserAppointmentOrder = (data: AppointmentForm) =>
  request({ url: '/app/userOrder/addUserAppointmentOrder', method: 'post', data })

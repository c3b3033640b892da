import { addMissingFields } from '@/utils/shapes'
import { path, requestList, requestRecord, type QuietOption } from './request'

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
  /** True if the entry comes from the home's configuration, not from the user. */
  default?: true
}

/** A price of a service, with the name of what the user gets for it. */
export interface ServiceCharge {
  id: string
  chargesKey: string
  /** In yuan, as a text. */
  chargesValue: string
}

interface ServiceMedia {
  fileUrl: string
  /** "video" for a video. Any other value means a picture. If it is missing, the end of the address decides. */
  type?: string
}

/** A service that can be booked. In a list, it only has the fields that the list shows. */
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
  /** "N" if the service is no longer sold. */
  enabled?: string
  /** The provider's customer-service chat. */
  enterpriseId?: string
  customerServiceLink?: string
  unionPayDiscountEnabled?: string
  /** "Y" if the user books one of the times that the provider offers. */
  stockControlEnabled?: string
}

/** The price that the user has chosen, with the data of the service that the booking page needs. */
export interface ServicePurchaseInfo extends ServiceCharge {
  selected: true
  title: string
  /** The address of the service's cover picture. */
  imgUrl: string
  serviceId: string
  unionPayDiscountEnabled: string
}

/** The fields of a service that its card shows. They rarely change. */
export type ServiceFace = Pick<ServiceOffering, 'id' | 'menuId' | 'menuName' | 'icon' | 'coverImageUrl'> & {
  /** The width of the cover divided by its height. */
  ratio: number
}

/** A resident's review after a visit. */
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

/** Lists the entries of the menu on the "me" tab. */
export const getMyAppMenuList = () => requestList<ServiceMenu>({ url: '/myAppMenuList' })

export const queryServiceInfoById = async (id: string, options?: QuietOption & { showErrorToast?: boolean }) =>
  addMissingFields({ id }, await requestRecord<ServiceOffering>({ url: path`/app/service/queryServiceInfoById/${id}`, ...options }))

import { addMissingFields } from '@/utils/shapes'
import { path, requestList, requestRecord, type QuietOption } from './request'

export interface ServiceMenu {
  id: string
  /** The id of the menu above this one. */
  parentId: string
  menuName: string
  menuRoute: string
  /** One of `jumpTypes`. */
  menuType: string
  iconUrl: string
  enabled: string
  appId?: string
  originalId?: string
  badgeType?: string
  /** True for an entry from the configuration of the home page, missing for the user's own menu entries. */
  default?: true
}

export const isTopMenu = ({ parentId }: ServiceMenu) => parentId === '0'

export interface ServiceCharge {
  id: string
  /** The name of an option that the user can choose. */
  chargesKey: string
  /** The price in yuan, as a text. */
  chargesValue: string
}

interface ServiceMedia {
  fileUrl: string
  /** "video" for a video, any other value for a picture. Without a value, the end of the address decides. */
  type?: string
}

/** In a list, a service only has the fields that the list shows. */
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
  /** The provider's company id for its customer-service chat in WeChat. */
  enterpriseId?: string
  customerServiceLink?: string
  unionPayDiscountEnabled?: string
  /** "Y" if the user books one of the times that the provider offers. */
  stockControlEnabled?: string
}

export interface ServicePurchaseInfo extends ServiceCharge {
  selected: true
  title: string
  imgUrl: string
  serviceId: string
  unionPayDiscountEnabled: string
}

/** The phone stores these fields for the next start. */
export type ServiceFace = Pick<ServiceOffering, 'id' | 'menuId' | 'menuName' | 'icon' | 'coverImageUrl'> & {
  /** The width of the cover divided by its height. */
  ratio: number
}

export interface ServiceReview {
  nickName: string
  commentTime: string
  ratingStars: number
  serviceMenuName?: string
  /** Values of the dictionary "service_comment_tag", joined by commas. */
  commentTags?: string
  commentContent?: string
}

export const queryServiceMenuList = (params?: { communityId?: string }) =>
  requestList<ServiceMenu>({ url: '/app/service/queryServiceMenuList', params })

export const getMyAppMenuList = () => requestList<ServiceMenu>({ url: '/myAppMenuList' })

export const queryServiceInfoById = async (id: string, options?: QuietOption & { showErrorToast?: boolean }) =>
  addMissingFields({ id }, await requestRecord<ServiceOffering>({ url: path`/app/service/queryServiceInfoById/${id}`, ...options }))

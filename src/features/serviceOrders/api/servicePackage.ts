import { path, request, requestList, requestPage, requestRecord } from '@/api/request'

/** A prepaid card: services of the home that are bought once and booked later. */
export interface ServicePackage {
  id: string
  packageName?: string
  coverImage?: string
  packageCoverImage?: string
  tag?: string
  price?: number
  oldPrice?: number
  servicePackageItemList?: ServicePackageItem[]
  soldCount?: number
  /** Added to the cards sold. */
  virtualSales?: number
  /** From the purchase or the redemption on. */
  validityDays?: number
  /** The most cards that one user may buy a day. */
  dailyUserLimit?: number
  /** Joined by commas. */
  carouselImages?: string
  /** From an editor. */
  useDesc?: string
  packageDesc?: string
  favorite?: boolean
  /** Customer service in WeCom. */
  enterpriseId?: string
  customerServiceLink?: string
}

export interface ServicePackageItem {
  id?: string
  name: string
  serviceName?: string
  /** The number of uses on the card. */
  quantity: number
  spec?: string
  specificationName?: string
  description?: string
  /** Yuan: what one visit costs without the card. */
  price?: number
  serviceImage?: string
  coverImageUrl?: string
  coverImage?: string
  imageUrl?: string
}

export interface PackageCategory {
  id: string
  name?: string
  categoryName?: string
  label?: string
}

const benefit = '/app/biz/benefit'

export const listPackageCategories = () => requestList<PackageCategory>({ url: `${benefit}/servicePackageCategory/listEnable` })

export const listPackages = async (categoryId: string) =>
  (await requestPage<ServicePackage>({ url: `${benefit}/servicePackage/listByCategoryId`, params: { categoryId } })).rows

export const getServicePackageInfoAndItem = (id: string) =>
  requestRecord<ServicePackage>({ url: path`/app/biz/benefit/servicePackage/infoAndItem/${id}` })

/** Redeems the code of a card. Each call may use up the code. */
export const exchangePackage = (params: { exchangeCode: string }) =>
  request({ url: `${benefit}/servicePackageOrder/exchangePackage`, params })

export const addPackageFavorite = (packageId: string) =>
  request({ url: '/app/userFavorite', method: 'post', data: { packageId, type: 'package' } })

export const deletePackageFavorite = (packageId: string) =>
  request({ url: '/app/userFavorite/deleteUserPackageFavorite', params: { packageId } })

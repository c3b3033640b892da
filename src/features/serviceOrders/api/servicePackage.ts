import { path, request, requestList, requestPage, requestRecord } from '@/api/request'

/** A prepaid card. The user pays for several home visits in advance and books them later. */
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
  /** The app shows the sum of this number and `soldCount` as the number of sold prepaid cards. */
  virtualSales?: number
  /** Counted from the day on which the user got the prepaid card. */
  validityDays?: number
  dailyUserLimit?: number
  /** The addresses of the pictures, separated by commas. */
  carouselImages?: string
  /** HTML from a text editor. */
  useDesc?: string
  packageDesc?: string
  favorite?: boolean
  /** The id with which the app opens customer service in WeCom. */
  enterpriseId?: string
  customerServiceLink?: string
}

export interface ServicePackageItem {
  id?: string
  name: string
  serviceName?: string
  /** How often the service can be booked with the prepaid card. */
  quantity: number
  spec?: string
  specificationName?: string
  description?: string
  /** The price of one visit without the prepaid card, in yuan. */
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

/** A code is used up even if the server's answer gets lost. */
export const exchangePackage = (params: { exchangeCode: string }) =>
  request({ url: `${benefit}/servicePackageOrder/exchangePackage`, params })

export const addPackageFavorite = (packageId: string) =>
  request({ url: '/app/userFavorite', method: 'post', data: { packageId, type: 'package' } })

export const deletePackageFavorite = (packageId: string) =>
  request({ url: '/app/userFavorite/deleteUserPackageFavorite', params: { packageId } })

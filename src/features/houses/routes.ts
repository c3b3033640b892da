/*
 * Connects the paths of the house and address pages with the screens that show them. `satisfies`
 * checks the entries but keeps the exact paths in the type.
 */
import type { FeatureRoutes } from '@/platform/pages'

/**
 * The keys have no leading slash, though `push` is called with one. Tests and stored links use
 * these paths, so a renamed key breaks them.
 */
export const houses = {
  'pagesSub/house/house': { screen: 'MyHouses', title: '房屋管理', customNavBar: true },
  'pagesSub/house/house-select/house-select': { screen: 'select/HousePick', title: '房屋选择', onlyFrom: 'app' },
  'pagesSub/address/address': { screen: 'addresses/AddressBook', title: '收货地址' },
  'pagesSub/address/address-select': { screen: 'addresses/AddressPick', title: '选择地址' },
  'pagesSub/address/address-add': { screen: 'addresses/AddressForm', title: '新增地址' },
  'pagesSub/house/addHouse': { screen: 'AddHouse', title: '新增房屋' },
  'pagesSub/house/house-select/houseSelectPage': { screen: 'select/CurrentHouse', title: '房屋选择' },
  'pagesSub/house/apply': { screen: 'HouseApplications', title: '我的申请' },
  'pagesSub/house/detail': { screen: 'HouseDetail', title: '房屋详情' },
  'pagesSub/house/review/review': { screen: 'review/HouseReviews', title: '房屋审批' },
  'pagesSub/house/review/detail': { screen: 'review/HouseReview', title: '房屋审核' },
} satisfies FeatureRoutes

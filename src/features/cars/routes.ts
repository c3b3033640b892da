/*
 * Maps the paths of the pages about vehicles, charging piles and parking to their screens and
 * titles. `satisfies` checks each entry but keeps the exact paths in the type, which a plain type
 * annotation would widen to those of `FeatureRoutes`.
 */
import type { FeatureRoutes } from '@/platform/pages'

export const cars = {
  'pagesSub/mime/vehicle': { screen: 'onPhone/VehicleList', title: '我的车辆' },
  'pagesSub/mime/vehicleEdit': { screen: 'onPhone/VehicleEdit', title: '车辆信息' },
  'pagesProperty/charging-pile/charging-pile': { screen: 'chargingPile/PileApplications', title: '充电桩申请' },
  'pagesProperty/charging-pile/space-select': { screen: 'chargingPile/SpaceSelect', title: '车位选择', onlyFrom: 'app' },
  'pagesProperty/charging-pile/form': { screen: 'chargingPile/PileForm', title: '充电桩申请' },
  'pagesProperty/carmanage/carmanage': { screen: 'CarList', title: '车辆管理' },
  'pagesProperty/carmanage/addCar': { screen: 'CarForm', title: '添加车辆' },
  'pagesSub/parking/parking': { screen: 'ParkingFee', title: '停车缴费' },
} satisfies FeatureRoutes

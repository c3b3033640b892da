/*
 * Keeps a user's list of sample favourites in the phone's storage and answers queries about it
 * without a server. The first read stores the samples, and later reads use what is stored.
 * Filtering by type builds on that read, and searching builds on the filter, so a search covers
 * only the chosen type.
 */
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList } from '@/utils/shapes'

/**
 * `ALL` is only for queries: no sample has this type.
 */
export const CollectType = { ALL: 0, SERVICE: 1, PRODUCT: 2, COMMUNITY: 3 } as const

export interface CollectItem {
  id: string
  /** A `CollectType`. */
  type: number
  title: string
  description: string
  coverImage: string
  collectTime: string
  /**
   * Which of the optional fields are set depends on the type. In the samples, services have a
   * `provider`, products a `shopName`, and communities the two member fields but no price.
   */
  price?: string
  unit?: string
  provider?: string
  shopName?: string
  memberCount?: string
  lastActiveTime?: string
}

const service = { type: CollectType.SERVICE }
const product = { type: CollectType.PRODUCT }
const community = { type: CollectType.COMMUNITY }

/**
 * Within each type, the samples run from the newest `collectTime` to the oldest. Nothing here
 * sorts them, so a new sample must be put in its right place.
 */
const samples: CollectItem[] = [
  {
    ...service, id: 'service-001', title: '日常保洁', description: '客厅卧室擦灰拖地，厨卫台面清洁', price: '88.00', unit: '次',
    provider: '邻家家政', coverImage: 'photo/broom.jpg', collectTime: '2023-10-18 20:14:32',
  },
  {
    ...service, id: 'service-002', title: '半天陪诊', description: '挂号、候诊、取药全程陪同，医嘱写给家属', price: '198.00', unit: '次',
    provider: '乐龄照护', coverImage: 'photo/hospital.jpg', collectTime: '2023-10-12 07:50:11',
  },
  {
    ...service, id: 'service-003', title: '长者午餐', description: '少盐少油软烂，十一点半前送到', price: '15.00', unit: '次',
    provider: '乐龄照护', coverImage: 'photo/bowl-steam.jpg', collectTime: '2023-10-06 15:32:08',
  },
  {
    ...service, id: 'service-004', title: '挂机空调清洗', description: '拆洗滤网和风轮，高温蒸汽消毒', price: '88.00', unit: '台',
    provider: '邻家家政', coverImage: 'photo/fan.jpg', collectTime: '2023-09-28 11:05:46',
  },
  {
    ...product, id: 'product-001', title: '智能扫地机器人', description: '自动集尘，规划清扫，安静不扰人', price: '1699.00', unit: '台',
    shopName: '生活电器馆', coverImage: 'photo/robot.jpg', collectTime: '2023-10-15 21:40:19',
  },
  {
    ...product, id: 'product-002', title: '不锈钢锅具三件套', description: '炒锅、汤锅、奶锅，电磁炉燃气通用', price: '329.00', unit: '套',
    shopName: '好厨家居', coverImage: 'photo/cooking-pot.jpg', collectTime: '2023-09-30 18:22:55',
  },
  {
    ...product, id: 'product-003', title: '除湿机', description: '回南天不怕潮，衣柜书房都能用', price: '699.00', unit: '台',
    shopName: '生活电器馆', coverImage: 'photo/drop.jpg', collectTime: '2023-09-16 12:10:03',
  },
  {
    ...community, id: 'community-001', title: '江畔遛娃群', description: '周末约公园、换绘本、拼课外班', memberCount: '236',
    lastActiveTime: '2023-10-19 09:12:00', coverImage: 'photo/balloon.jpg', collectTime: '2023-10-09 10:00:27',
  },
  {
    ...community, id: 'community-002', title: '夜跑打卡群', description: '每晚八点江边集合，五公里轻松跑', memberCount: '128',
    lastActiveTime: '2023-10-18 21:36:00', coverImage: 'photo/sneaker.jpg', collectTime: '2023-09-22 22:15:40',
  },
  {
    ...community, id: 'community-003', title: '阳台种菜交流群', description: '分享种子、堆肥和防虫的土办法', memberCount: '89',
    lastActiveTime: '2023-10-17 16:08:00', coverImage: 'photo/plant.jpg', collectTime: '2023-09-10 08:45:12',
  },
]

function readCollects() {
  const stored = getStorage<CollectItem[]>(userKey('mockCollects'))
  // A stored empty list counts as stored too, so the samples don't come back once the list has
  // been emptied.
  if (stored) return asList<CollectItem>(stored)
  setStorage(userKey('mockCollects'), samples)
  return samples
}

export const getMockCollectsByType = (type: number) =>
  readCollects().filter(item => type === CollectType.ALL || item.type === type)

/**
 * Upper and lower case count as the same. A blank keyword matches every item. For example, "江畔"
 * finds `community-001` with type 3 or 0, but nothing with type 1. A field that an item lacks
 * simply doesn't match.
 */
export function searchCollects(type: number, keyword: string) {
  const words = keyword.trim().toLowerCase()
  return getMockCollectsByType(type).filter(({ title, description, provider, shopName }) =>
    [title, description, provider, shopName].some(text => text?.toLowerCase().includes(words)))
}

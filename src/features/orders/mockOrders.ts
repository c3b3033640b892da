/*
 * Keeps a list of sample orders in memory for pages that have no real orders to show. Short rows
 * are expanded once, when the module loads, into full reactive orders. Pages look an order up by
 * its id and change its state through updateMockOrderStatus, which also writes the whole list to
 * storage.
 */
import { reactive } from 'vue'
import { envConfig } from '@/envConfig'
import { setStorage } from '@/platform/storage'

export const sampleStates = { unpaid: 1, booked: 2, inService: 3, completed: 4, refunding: 5, cancelled: 6 }

export interface MockOrder {
  id: string
  /** One of `sampleStates`. */
  appointmentStatus: number
  /** The buttons of the order depend on this text. */
  paymentStatus: string
  serviceMenuName: string
  serviceName: string
  serviceDetail: string
  appointmentTime: string
  /** The deposit in yuan. */
  prepayment: number
  coverImageUrl: string
  contactPerson: string
  contactPhone: string
  address: string
  menuId: string
  orderTime: string
  qrCode: string
  completeTime?: string
  monitorId?: string
  refundReason?: string
  features?: string[]
}

/**
 * A row holds what differs between the orders. The optional last entry adds fields or replaces
 * those that are derived from the row.
 */
type Sample = [
  id: string, menu: string, service: string, status: number, label: string, price: number, time: string, detail: string, contact: string,
  address: string, more?: Partial<MockOrder>,
]

const { unpaid, booked, inService, completed, refunding, cancelled } = sampleStates

const samples: Sample[] = [
  ['TEMP20251019001', '临时照料', '临时照料', unpaid, '待支付', 50, '2025-10-20 14:00-16:00', '2小时 | 3岁女孩 | 陪玩绘本', '李女士', '江畔云庭2幢501室'],
  ['PICK20251017001', '上下学接送', '上下学接送', completed, '已支付', 12, '2025-10-17 16:30', '江畔小学 | 步行护送', '周先生', '江畔云庭5幢803室',
    { completeTime: '2025-10-17 17:02:11' }],
  ['ELDER20251017001', '住家照护', '住家照护', inService, '服务中', 12, '2025-10-17 08:00', '老人陪护 | 三餐照料', '陈女士', '金桂花园7幢302室',
    { monitorId: 'SVC20251001002' }],
  ['REPAIR20251015001', '家电维修', '空调维修', refunding, '退款中', 150, '2025-10-16 09:00-11:00', '挂机 | 不制冷', '王女士', '江畔云庭3幢1202室',
    { refundReason: '服务未按约定时间上门' }],
  ['PET20251020001', '宠物护理', '宠物洗澡美容', inService, '服务中', 80, '2025-10-20 10:00', '泰迪 | 洗澡 | 修剪造型', '林女士', '听澜雅苑2幢602室'],
  ['PICKUP20251024001', '上门取件', '快递代取', unpaid, '待支付', 20, '2025-10-24 18:00-19:00', '3件 | 送到家门口', '赵先生', '翠湖新邨12幢302室'],
  ['INSTALL20251029001', '家电安装', '热水器安装', booked, '待服务', 220, '2025-10-30 13:00-15:00', '电热水器 | 60升', '孙先生', '金桂花园1幢1101室',
    { features: ['需自备热水器，安装前请确认墙体承重'] }],
  ['FIX20251030001', '物业维修', '电路检修', booked, '待服务', 150, '2025-10-31 09:00-10:00', '客厅插座无电', '吴女士', '江畔云庭1幢204室'],
  ['PET20251031001', '宠物护理', '宠物寄养', booked, '待服务', 300, '2025-11-01 10:00', '布偶猫 | 3天 | 每日视频', '何女士', '听澜雅苑5幢901室',
    { features: ['请带上平时吃的猫粮'] }],
]

/**
 * The position in the list becomes the last digit of the phone number and of the minute, so this
 * works for at most ten rows: an index of 10 would give the time "08:110:00".
 */
const mockOrderList = reactive(samples.map((
  [id, serviceMenuName, serviceName, appointmentStatus, paymentStatus, prepayment, appointmentTime, serviceDetail,
    contactPerson, address, more], index,
): MockOrder => {
  // An id must end in a date of eight digits and three more digits, or the module fails while
  // loading. For example, TEMP20251019001 at index 0 gives the order time 2025-10-19 08:10:00 and
  // the code WL019001.
  const [, year, month, day] = /(\d{4})(\d\d)(\d\d)\d{3}$/.exec(id)!
  return {
    id, appointmentStatus, paymentStatus, serviceMenuName, serviceName, serviceDetail, appointmentTime, prepayment,
    coverImageUrl: envConfig.DEMO_COVER_IMAGE_URL, contactPerson, contactPhone: `1380000010${index}`, address,
    menuId: `19790000000000000${index}`, orderTime: `${year}-${month}-${day} 08:1${index}:00`, qrCode: `WL${id.slice(-6)}`, ...more,
  }
}))

/** Returns the order itself and not a copy, so that all pages show a change. */
export const getMockOrderById = (id: string) => mockOrderList.find(order => order.id === id)

/**
 * These texts can differ from those in the samples: the completed sample says 已支付, but an order
 * that is completed later gets 已完成.
 */
const labels: Record<number, string> = {
  [booked]: '待服务', [inService]: '服务中', [completed]: '已完成', [refunding]: '售后/退款', [cancelled]: '已取消',
}

export function updateMockOrderStatus(id: string, status: number) {
  const order = getMockOrderById(id)
  // An unknown id is only logged; the list and the storage stay as they are.
  if (!order) return console.error(`at pagesSub/car/mockOrders: no sample order "${id}"`)
  order.appointmentStatus = status
  // There is no label for unpaid, so an order that gets this state keeps its former text.
  order.paymentStatus = labels[status] ?? order.paymentStatus
  // Stores all orders and not just the changed one. It must follow both assignments, or the stored
  // state and text would be the old ones.
  setStorage('mockOrders', mockOrderList)
  console.info(`at pagesSub/car/mockOrders: "${id}" is ${status} now`)
}

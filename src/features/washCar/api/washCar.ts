/** Amounts are in yuan. */
import { withLoginCode, type PayWay } from '@/api/payWay'
import { path, request, requestData, requestPage, type PageRequest, type QuietOption } from '@/api/request'
import { addMissingFields, findRecord } from '@/utils/shapes'

type Amount = number | string

/** The values of `payStatus`. A package is only unpaid or paid. */
export const washStates = { unpaid: '0', paid: '1', running: '2', finished: '3', failed: '4', cancelled: '9' }

/** How a wash was paid. */
export const washPayTypes = { online: '1', balance: '2', points: '3' }

/** The values of `washCarType`, for outdoor machines only. "combined" includes the indoor station afterwards. */
export const washTypes = { machineOnly: '0', combined: '1' }

/** An indoor station is for washing by hand. Any other type is an automatic outdoor machine. */
export const machineTypes = { outdoor: '0', indoor: '1' }

export interface WashCarDevice {
  id?: string
  machineno?: string
  /** One of `machineTypes`, or another value. */
  type?: string
  /** "ready" and "completed" mean that nobody uses the machine, "running" that it is washing. The server may write capital letters. */
  status?: string
  unitPrice?: Amount | null
  /** The price of a wash by this machine together with the use of the linked indoor station. */
  comboWashAmount?: Amount | null
  /** The number of the linked indoor station. */
  selfWashDeviceMachineno?: string
  /** In minutes. */
  runTime?: Amount | null
  address?: string
  remark?: string
}

export interface WashCarOrder {
  /** The id may be missing in lists. */
  id?: string
  orderNo: string
  /** One of `washStates`. */
  payStatus?: string
  /** Some answers call the machine's type `machineType`, others `type`. */
  machineType?: string
  type?: string
  machineno?: string
  /** One of `washTypes`. */
  washCarType?: string
  runTime?: Amount | null
  amount?: Amount
  /** One of `washPayTypes`. */
  payType?: string
  /** The number of the payment. */
  transacaCode?: string
  createTime?: string
  payTime?: string
  finishTime?: string
  userName?: string
}

export interface NewWash {
  machineno: string
  amount: number
  runTime: number
  washCarType: string
  selfWashDeviceMachineno: string
  userCouponId: string | null
}

export const getWashMachine = async (machineno: string, options?: QuietOption) =>
  addMissingFields({ machineno }, await requestData<WashCarDevice>({
    url: '/app/serviceWashCarDevice/queryWashCarDeviceByMachineno', params: { machineno }, ...options,
  }))
export const getWashMachineById = (id: string) => requestData<WashCarDevice>({ url: path`/biz/serviceWashCarDevice/${id}` })

const orders = '/app/serviceWashCarOrder'
const asForm = { 'content-type': 'application/x-www-form-urlencoded' }

export const listWashCarOrders = (params: PageRequest & { payStatus?: string }, options?: QuietOption) =>
  requestPage<WashCarOrder>({ url: `${orders}/list`, params, ...options })

/** The server sends the order in `data` or directly beside `code`. */
const requestOrder = async <Order extends { orderNo: string }>(url: string, orderNo: string, options?: QuietOption) =>
  addMissingFields({ orderNo } as Partial<Order>, findRecord<Order>(await request({
    url: `${url}/queryByOrderNo`, params: { orderNo }, isReadOnly: true, ...options,
  })))
export const getWashCarOrder = (orderNo: string, options?: QuietOption) => requestOrder<WashCarOrder>(orders, orderNo, options)

export const createWashCarOrder = (wash: NewWash) =>
  requestData<WashCarOrder>({ url: `${orders}/order/create`, method: 'post', data: { ...wash, payChannelCode: 'WECHAT' } })

export const payWashCarOrder = (order: PayWay & { orderId: string }, code?: string) =>
  request({ url: withLoginCode(`${orders}/pay`, code), method: 'post', headers: asForm, data: order })

export interface UsedCoupon {
  couponId: string
  usedOrderId: string
  phonenumber: string
  /** The order number of the wash, which old releases didn't store. In March 2027, make this field required. */
  orderNo?: string
}
/** The server expects the wash's id as a number, but an id with too many digits must stay text. */
export const writeOffWashCoupon = ({ usedOrderId: id, orderNo: _, ...used }: UsedCoupon) => request({
  url: '/app/coupon/statusInner', method: 'post', quiet: true,
  data: { ...used, usedOrderId: String(Number(id)) === id ? Number(id) : id, changeType: 'pay', usedOrderType: 'service' },
})

export interface WashCarPackage {
  id: string
  packageName?: string
  salePrice?: Amount
  outdoorTimes?: number
  indoorTimes?: number
  outdoorDeviceNames?: string
  indoorDeviceNames?: string
}

export interface WashCarPackageOrder {
  id: string
  orderNo: string
  packageName?: string
  /** One of `washStates`. */
  payStatus?: string
  payTime?: string
  payAmount?: Amount
  outdoorTotalTimes?: number
  outdoorRemainTimes?: number
  indoorTotalTimes?: number
  indoorRemainTimes?: number
  /** The numbers of the machines, joined by commas. */
  outdoorDevices?: string
  indoorDevices?: string
}

export interface NewPackageOrder {
  orderId?: string
  id?: string
  payableMoney?: Amount
  payAmount?: Amount
  /** "ZERO" means that the user has nothing to pay. */
  payRoute?: string
  needOnlinePay?: boolean
}

const packageOrders = '/app/serviceWashCarPackageOrder'

export const listWashCarPackages = () =>
  requestPage<WashCarPackage>({ url: '/app/serviceWashCarPackage/list', params: { pageNum: 1, pageSize: 100 } })

export const createWashCarPackageOrder = (data: { packageId: string, userCouponId: string | 0 }) =>
  requestData<NewPackageOrder>({ url: `${packageOrders}/order/create`, method: 'post', data })

export const payWashCarPackageOrder = (data: PayWay & { orderId: string, code?: string }) =>
  request({ url: `${packageOrders}/pay`, method: 'post', headers: asForm, data })

export const getWashCarPackageOrder = (orderNo: string, options?: QuietOption) =>
  requestOrder<WashCarPackageOrder>(packageOrders, orderNo, options)

export const listWashCarPackageOrders = (page: PageRequest, options?: QuietOption) => requestPage<WashCarPackageOrder>({
  url: `${packageOrders}/list`, params: { ...page, orderByColumn: 'id', isAsc: 'desc' }, ...options,
})

export const startWashByPackage = (data: { packageOrderId: string, machineno: string, runTime: number }) =>
  requestData<{ orderNo?: string }>({ url: `${orders}/order/startByPackage`, method: 'post', data })

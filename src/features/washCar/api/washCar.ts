/** Self-service car washes: the machines, the washes and the packages of washes. Amounts are yuan. */
import { withLoginCode, type PayWay } from '@/api/payWay'
import { path, request, requestData, requestPage, type PageRequest, type Quietly } from '@/api/request'
import { addMissingFields, recordIn } from '@/utils/shapes'

type Amount = number | string

export interface WashCarDevice {
  id?: string
  machineno?: string
  /** "1" is the indoor station for washing by hand. Any other value is the automatic machine outdoors. */
  type?: string
  /** "ready" and "completed" are free, "running" washes; in any case of letters. */
  status?: string
  unitPrice?: Amount | null
  /** The price together with the linked indoor station. */
  comboWashAmount?: Amount | null
  selfWashDeviceMachineno?: string
  /** Minutes of one wash. */
  runTime?: Amount | null
  address?: string
  remark?: string
}

export interface WashCarOrder {
  /** The id that the payment needs. Lists may leave it out. */
  id?: string
  orderNo: string
  /** "0" to be paid, "1" paid, "2" running, "3" finished, "4" failed, "9" cancelled. */
  payStatus?: string
  /** The `type` of the machine, under either name. */
  machineType?: string
  type?: string
  machineno?: string
  /** Outdoors "0", or "1" with the indoor station afterwards. */
  washCarType?: string
  runTime?: Amount | null
  amount?: Amount
  /** "1" online, "2" from the balance, "3" with points. */
  payType?: string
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

/** Returns nothing if there is no such machine. */
export const getWashMachine = async (machineno: string, options?: Quietly) =>
  addMissingFields({ machineno }, await requestData<WashCarDevice>({
    url: '/app/serviceWashCarDevice/queryWashCarDeviceByMachineno', params: { machineno }, ...options,
  }))
export const getWashMachineById = (id: string) => requestData<WashCarDevice>({ url: path`/biz/serviceWashCarDevice/${id}` })

const orders = '/app/serviceWashCarOrder'
const asForm = { 'content-type': 'application/x-www-form-urlencoded' }

/** Lists the user's washes, the latest first. Without a status it lists all. */
export const listWashCarOrders = (params: PageRequest & { payStatus?: string }, options?: Quietly) =>
  requestPage<WashCarOrder>({ url: `${orders}/list`, params, ...options })

/** An order may stand beside the code of its answer, without `data` around it. */
const requestOrder = async <Order extends { orderNo: string }>(url: string, orderNo: string, options?: Quietly) =>
  addMissingFields({ orderNo } as Partial<Order>, recordIn<Order>(await request({
    url: `${url}/queryByOrderNo`, params: { orderNo }, isQuestion: true, ...options,
  })))
export const getWashCarOrder = (orderNo: string, options?: Quietly) => requestOrder<WashCarOrder>(orders, orderNo, options)

export const createWashCarOrder = (wash: NewWash) =>
  requestData<WashCarOrder>({ url: `${orders}/order/create`, method: 'post', data: { ...wash, payChannelCode: 'WECHAT' } })

/** The payment entry tells the user of a refusal. */
export const payWashCarOrder = (order: PayWay & { orderId: string }, code?: string) =>
  request({ url: withLoginCode(`${orders}/pay`, code), method: 'post', headers: asForm, data: order, showErrorToast: false })

export interface UsedCoupon {
  couponId: string
  usedOrderId: string
  phonenumber: string
  /** The order number of the wash. Releases up to December 2026 didn't store it. Make this required in March 2027. */
  orderNo?: string
}
/** Marks a coupon as used up by a wash, whose id goes as a number: a long one would lose its last digits. */
export const writeOffWashCoupon = ({ usedOrderId: id, orderNo: _, ...used }: UsedCoupon) => request({
  url: '/app/coupon/statusInner', method: 'post', quiet: true,
  data: { ...used, usedOrderId: String(Number(id)) === id ? Number(id) : id, changeType: 'pay', usedOrderType: 'service' },
})

/** A package of washes that is on sale. */
export interface WashCarPackage {
  id: string
  packageName?: string
  salePrice?: Amount
  outdoorTimes?: number
  indoorTimes?: number
  /** The machines where the package can be used. */
  outdoorDeviceNames?: string
  indoorDeviceNames?: string
}

export interface WashCarPackageOrder {
  id: string
  orderNo: string
  packageName?: string
  /** "0" to be paid, "1" paid and usable. */
  payStatus?: string
  payTime?: string
  payAmount?: Amount
  outdoorTotalTimes?: number
  outdoorRemainTimes?: number
  indoorTotalTimes?: number
  indoorRemainTimes?: number
  /** The numbers of the machines where it can be used, joined by commas. */
  outdoorDevices?: string
  indoorDevices?: string
}

export interface NewPackageOrder {
  orderId?: string
  id?: string
  payableMoney?: Amount
  payAmount?: Amount
  /** "ZERO": there is nothing to be paid. */
  payRoute?: string
  needOnlinePay?: boolean
}

const packageOrders = '/app/serviceWashCarPackageOrder'

export const listWashCarPackages = () =>
  requestPage<WashCarPackage>({ url: '/app/serviceWashCarPackage/list', params: { pageNum: 1, pageSize: 100 } })

export const createWashCarPackageOrder = (data: { packageId: string, userCouponId: string | 0 }) =>
  requestData<NewPackageOrder>({ url: `${packageOrders}/order/create`, method: 'post', data })

export const payWashCarPackageOrder = (data: PayWay & { orderId: string, code?: string }) =>
  request({ url: `${packageOrders}/pay`, method: 'post', headers: asForm, data, showErrorToast: false })

export const getWashCarPackageOrder = (orderNo: string, options?: Quietly) =>
  requestOrder<WashCarPackageOrder>(packageOrders, orderNo, options)

/** The latest comes first. */
export const listWashCarPackageOrders = (page: PageRequest, options?: Quietly) => requestPage<WashCarPackageOrder>({
  url: `${packageOrders}/list`, params: { ...page, orderByColumn: 'id', isAsc: 'desc' }, ...options,
})

/** Starts a wash that is paid already. */
export const startWashByPackage = (data: { packageOrderId: string, machineno: string, runTime: number }) =>
  requestData<{ orderNo?: string }>({ url: `${orders}/order/startByPackage`, method: 'post', data })

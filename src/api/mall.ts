import { requestPage, type PageRequest } from './request'

export interface MallGoods {
  id: string
  name: string
  /** A path on the mall's picture server. */
  image: string
  tags?: string
  sales?: number
  price: number | string
  /** The former price. */
  otPrice?: number | string
  hot?: boolean
}

export const listRecommendedGoods = (page: PageRequest) =>
  requestPage<MallGoods>({ url: '/app/ecommerce/mall/goods/recommend', params: page })

type Amount = number | string

/** The mall's merchants use different names for the same fields. */
export interface MallOrderLine {
  id?: string
  productName?: string
  goodsName?: string
  name?: string
  /** Pictures are paths on the mall's picture server. */
  image?: string
  imgUrl?: string
  picUrl?: string
  cover?: string
  payPrice?: Amount
  price?: Amount
  payNum?: Amount
  count?: Amount
  num?: Amount
  quantity?: Amount
}

/** `paid` orders will be sent, and `toBeCollected` ones are in the shop. */
export const mallOrderStates = {
  all: '-1', unpaid: '0', paid: '1', partlySent: '2', toBeCollected: '3', sent: '4', received: '5', completed: '6', cancelled: '9',
}

/** Without a refund, the state is 0. */
export const mallRefundStates = { requested: 1, partlyRefunded: 2, refunded: 3 }

export interface MallOrder {
  id?: string
  orderId?: string
  orderNo?: string
  /** One of `mallOrderStates`. */
  status?: string
  orderStatus?: string
  state?: string
  orderState?: string
  payStatus?: string
  /** One of `mallRefundStates`. */
  refund_status?: string | number
  refundStatus?: string
  orderInfoList?: MallOrderLine[]
  items?: MallOrderLine[]
  goodsList?: MallOrderLine[]
  orderItems?: MallOrderLine[]
  payTime?: string
  createTime?: string
  orderTime?: string
  purchaseTime?: string
  addTime?: string
  totalNum?: Amount
  payPrice?: Amount
  payAmount?: Amount
  realPayAmount?: Amount
  paidAmount?: Amount
  orderAmount?: Amount
  totalAmount?: Amount
}

export const listMallOrders = (params: PageRequest & { status?: string }) =>
  requestPage<MallOrder>({ url: '/app/ecommerce/mall/order/list', params })

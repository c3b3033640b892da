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

export interface MallOrder {
  id?: string
  orderId?: string
  orderNo?: string
  /**
   * "0" to be paid, "1" to be sent, "2" partly sent, "3" to be collected in the shop, "4" on its way, "5" received,
   * "6" completed, "9" cancelled.
   */
  status?: string
  orderStatus?: string
  state?: string
  orderState?: string
  payStatus?: string
  /** 0 no refund, 1 refund requested, 2 partly refunded, 3 refunded. */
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

/** What the calls about service cards hold, from the shop to the visits that a card pays for. */
import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const
const order = '/app/biz/benefit/servicePackageOrder'

export const calls: Calls = {
  'GET /app/biz/benefit/servicePackageCategory/listEnable': {},
  'GET /app/biz/benefit/servicePackage/listByCategoryId': { query: { categoryId: 'id' } },
  'GET /app/biz/benefit/servicePackage/infoAndItem/:id': {},
  [`POST ${order}/addPackageOrder`]: {
    body: { packageId: 'id', sourceType: 'text', buyQuantity: 'number', orderMoney: 'text', realMoney: 'text' },
  },
  [`GET ${order}/list`]: { query: { ...page, payStatus: 'text' } },
  [`GET ${order}/:id`]: {},
  [`GET ${order}/pay`]: { query: { orderId: 'id', payChannel: 'number', channelCode: 'text', code: 'text' } },
  [`GET ${order}/cancelOrderByZero`]: { query: { orderId: 'id' } },
  [`POST ${order}/cancelOrder`]: { body: { id: 'id', cancelReason: 'text', otherReason: 'text' } },
  [`POST ${order}/applyRefund`]: { body: { orderId: 'id', refundReasonType: 'text', otherReason: 'text', refundAmount: 'number' } },
  [`GET ${order}/myAvailableCount`]: {},
  [`GET ${order}/mylist`]: { query: { ...page, type: 'text' } },
  [`GET ${order}/exchangePackage`]: { query: { exchangeCode: 'text' } },
  'POST /app/biz/benefit/userOrder/addByPackage': {
    body: {
      addressLatitude: 'id', addressLongitude: 'id', addressId: 'id', contactPerson: 'text', contactPhone: 'text', address: 'text',
      appointmentTime: 'text', appointmentDate: 'text', slotConfigId: 'id', packageOrderId: 'id', specificationId: 'id', remark: 'text',
      orderMoney: 'number', packageId: 'id',
    },
  },
}

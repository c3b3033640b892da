/*
 * Lists the calls for service cards as plain data, from browsing the packages to buying, paying,
 * refunding, redeeming a code and booking a visit with a card. Each entry gives the kinds of the
 * request's fields and the names of the answer's fields.
 */
import { paymentFields } from '../../ground/calls/paymentFields.ts'
import { pageFields, type Calls } from '../../callSpec.ts'

const order = '/app/biz/benefit/servicePackageOrder'

/**
 * Shared by the list and the detail call, which answer with the same shape. It mixes three levels:
 * the card's own fields, those of the services in `infoList`, such as `availableNum`, and those of
 * a visit, such as `appointmentTime`.
 */
const cardOrder = `id packageId packageName packageCoverImage packageImage carouselImages enabled buyQuantity orderMoney realMoney
  refundMoney payStatus payTimeOutCountDown payWay channelCode orderMethod purchaseTime invalidEndDate nickName phonenumber infoList
  serviceChargeId orderId serviceName spec description serviceImage num availableNum status appointmentStatus appointmentTime address
  ratingStars commentContent commentTime`

/**
 * Names joined by a bar, such as `coverImage|packageCoverImage`, form one entry among those
 * separated by spaces. `myAvailableCount` and `addByPackage` answer with a bare number and a bare
 * id, so they have no field names to list. The path of `addByPackage` is written out because it
 * belongs to the user's orders, not to `order`.
 */
export const calls: Calls = {
  'GET /app/biz/benefit/servicePackageCategory/listEnable': { answer: 'id name|categoryName|label' },
  'GET /app/biz/benefit/servicePackage/listByCategoryId': {
    query: { categoryId: 'id' },
    answer: 'id packageName coverImage|packageCoverImage tag price oldPrice servicePackageItemList name quantity',
  },
  'GET /app/biz/benefit/servicePackage/infoAndItem/:id': {
    answer: `id packageName price oldPrice soldCount virtualSales validityDays dailyUserLimit carouselImages useDesc packageDesc favorite
      enterpriseId customerServiceLink servicePackageItemList name spec|specificationName|description quantity
      serviceImage|coverImageUrl|coverImage|imageUrl`,
  },
  [`POST ${order}/addPackageOrder`]: {
    body: { packageId: 'id', sourceType: 'text', buyQuantity: 'number', orderMoney: 'text', realMoney: 'text' },
  },
  [`GET ${order}/list`]: { query: { ...pageFields, payStatus: 'text' }, answer: cardOrder },
  [`GET ${order}/:id`]: { answer: cardOrder },
  [`GET ${order}/pay`]: { query: { orderId: 'id', payChannel: 'number', channelCode: 'text', code: 'text' }, answer: paymentFields },
  [`GET ${order}/cancelOrderByZero`]: { query: { orderId: 'id' } },
  [`POST ${order}/cancelOrder`]: { body: { id: 'id', cancelReason: 'text', otherReason: 'text' } },
  [`POST ${order}/applyRefund`]: { body: { orderId: 'id', refundReasonType: 'text', otherReason: 'text', refundAmount: 'number' } },
  [`GET ${order}/myAvailableCount`]: {},
  [`GET ${order}/mylist`]: {
    query: { ...pageFields, type: 'text' },
    answer: 'id packageName categoryName|packageCategoryName purchaseTime invalidEndDate remainDays status',
  },
  [`GET ${order}/exchangePackage`]: { query: { exchangeCode: 'text' } },
  'POST /app/biz/benefit/userOrder/addByPackage': {
    body: {
      addressLatitude: 'id', addressLongitude: 'id', addressId: 'id', contactPerson: 'text', contactPhone: 'text', address: 'text',
      appointmentTime: 'text', appointmentDate: 'text', slotConfigId: 'id', packageOrderId: 'id', specificationId: 'id', remark: 'text',
      orderMoney: 'number', packageId: 'id',
    },
  },
}

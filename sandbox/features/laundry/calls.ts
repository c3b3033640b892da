/*
 * Declares the query, body and answer fields of the laundry requests. The answer strings name
 * nested fields flat beside the outer ones: itemName and quantity belong to the rows inside
 * feeItemList, and doorDeliveryFee to serviceConfig. A field renamed in the handlers has to be
 * renamed here too.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

export const calls: Calls = {
  'GET /app/laundryServiceOrder/list': {
    query: { ...pageFields, orderStatus: 'text' },
    answer: `id orderNo orderStatus serviceType createTime|payTime|pickupTime contactName roomNo feeItemList feeItemId itemName quantity
      clothingAmount doorDeliveryFee orderMoney`,
    maybeFlat: true,
  },
  'GET /app/laundryServiceOrder/communityService': {
    query: { communityId: 'id' },
    answer: `serviceConfig carouselImageUrl doorDeliveryEnabled doorDeliveryFee minConsumeAmount doorDeliveryDesc washGuaranteeDesc
      serviceInfo ownerDiscountDesc feeScheme laundryFeeItems id itemName price unit`,
  },
  'POST /app/laundryServiceOrder/order/create': {
    body: {
      contactName: 'text', contactPhone: 'text', serviceType: 'text', roomNo: 'text', remark: 'text', communityId: 'id',
      feeItemList: 'list', clothingAmount: 'number', doorDeliveryFee: 'number', orderMoney: 'number',
    },
  },
}

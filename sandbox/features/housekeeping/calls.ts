/*
 * Describes the calls made for a housekeeping worker as data: the kinds of the fields sent, and
 * the names of the fields answered. The list of orders and the single order have separate answers;
 * check logs and price adjustments are named only for the single one.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Prefix of most routes below; the check log and the list of services lie outside it.
 */
const employee = '/app/benefit/serviceProviderEmployee'

/**
 * Keys join the method and the path, with `:` marking a parameter. An `answer` is one text of
 * names parted by spaces, and the routes that only write declare a body without one.
 */
export const calls: Calls = {
  [`GET ${employee}/queryEmployOrderData`]: {
    query: { ...pageFields, appointmentStatus: 'number', userId: 'id' },
    answer: `total id workOrderId dispatchId countdown url title chargesKey address addressLongitude addressLatitude appointmentTime
      contactPerson contactPhone remark workOrderRemark customerServiceLink enterpriseId`,
  },
  [`GET ${employee}/queryEmployDetail/:userId`]: {
    answer: `userName phone serviceCategoryIds monthServiceCount monthServiceStar cumulativeServiceCount cumulativeServiceStar
      cumulativeServiceOrderAmount`,
  },
  [`GET ${employee}/:dispatchId`]: {
    answer: `id workOrderId dispatchId url title chargesKey address addressLongitude addressLatitude appointmentTime contactPerson
      contactPhone remark workOrderRemark appointmentStatus receiveStatus rejectReason checkLogList checkInStatus checkAddress recordTime
      abnormalCause status exceptionType urlImgList priceAdjustmentsList createTime orderId adjustmentAmount payStatus reason otherReason
      commentTime commentShow ratingStars commentTags commentContent`,
  },
  [`PUT ${employee}/receiveOrder`]: {
    body: { orderId: 'id', workOrderId: 'id', dispatchId: 'id', orderStatus: 'number', rejectReason: 'text' },
  },
  [`PUT ${employee}/appointmentTime`]: { body: { workOrderId: 'id', appointmentTime: 'text', changeReason: 'text' } },
  [`PUT ${employee}/workOrderRemark`]: { body: { workOrderId: 'id', workOrderRemark: 'text' } },
  'POST /app/benefit/serviceOrderCheckLog': {
    body: {
      orderId: 'id', workOrderId: 'id', checkInStatus: 'text', checkAddress: 'text', addressLongitude: 'id', addressLatitude: 'id',
      recordTime: 'text', urlImg: 'text', abnormalCause: 'text', status: 'number', exceptionType: 'text',
    },
  },
  'GET /app/service/list': { query: { columnId: 'id' }, answer: 'id menuName' },
}

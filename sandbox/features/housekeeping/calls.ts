import type { Calls } from '../../listen.ts'

const employee = '/app/benefit/serviceProviderEmployee'

export const calls: Calls = {
  [`GET ${employee}/queryEmployOrderData`]: { query: { pageNum: 'number', pageSize: 'number', appointmentStatus: 'number', userId: 'id' } },
  [`GET ${employee}/queryEmployDetail/:userId`]: {},
  [`GET ${employee}/:dispatchId`]: {},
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
  'GET /app/service/list': { query: { columnId: 'id' } },
}

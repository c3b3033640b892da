import type { Calls } from '../../listen.ts'

const page = { pageNum: 'number', pageSize: 'number' } as const

export const calls: Calls = {
  'GET /app/integral/getUserIntegral': { query: { communityId: 'id' } },
  'GET /app/integral/getUserIntegralByIntegralCategory': { query: { communityId: 'id', integralCategory: 'text' } },
  'GET /app/integral/getYearEndExpiringIntegralTotal': { query: { communityId: 'id' } },
  'POST /app/integral/getIntegralDetailList': {
    body: { ...page, communityId: 'id', changeDirection: 'text', categoryCode: 'text' },
  },
  'POST /app/integral/transferToUser': {
    body: { toUserPhone: 'text', toUserNickname: 'text', integralAmount: 'text', transferReason: 'text', communityId: 'id' },
  },

  'GET /app/points/item/list': { query: { ...page, communityId: 'id', name: 'text' } },
  'POST /app/points/exchange': { body: { itemId: 'id', communityId: 'id', consumeCategory: 'text' } },
  'GET /app/points/order/my': { query: { ...page, pointsStatus: 'text' } },
  'GET /app/points/order/verify/:code': {},
  'POST /app/points/order/verify': { body: { verifyCode: 'text' } },

  'GET /app/integerSignActivity/list': { query: { communityId: 'id' } },
  'GET /app/integerSignActivity/signRecords': { query: { communityId: 'id', yearMonth: 'text' } },
  'GET /app/integerSignActivity/:id': {},
  'POST /app/integerSignActivity/sign': { body: { activityId: 'id' } },

  'GET /app/integerQuestionActivity/list': { query: { ...page, communityId: 'id', enabled: 'text', id: 'id' } },
  'GET /app/integerQuestionActivity/:id/questionOptionList': {},
  'POST /app/integerQuestionActivity/submitAnswer': { body: { activityId: 'id', questionDetails: 'list' } },
}

/*
 * Describes the calls for points: the account with its history and transfers, the items to
 * exchange with their orders, and the sign-in and question activities. Most reads are GET calls
 * with query fields, but the history list is a POST and has its paging fields in the body. Calls
 * that act on one community take a `communityId`, while the order calls do without it.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * An entry may leave out `answer`: the year-end total, for example, is a plain number without
 * named fields. `integralAmount` is declared as text, and the transfer handler turns it into a
 * number before it checks the limits. In the question calls, `isCorrect` is named only for the
 * separate option list, while the activity list names `correctAnswer`.
 */
export const calls: Calls = {
  'GET /app/integral/getUserIntegral': { query: { communityId: 'id' }, answer: 'totalIntegral' },
  'GET /app/integral/getUserIntegralByIntegralCategory': {
    query: { communityId: 'id', integralCategory: 'text' },
    answer: 'totalIntegral',
  },
  'GET /app/integral/getYearEndExpiringIntegralTotal': { query: { communityId: 'id' } },
  'POST /app/integral/getIntegralDetailList': {
    body: { ...pageFields, communityId: 'id', changeDirection: 'text', categoryCode: 'text' },
    answer: 'changeReason createTime integralChange categoryCode',
  },
  'POST /app/integral/transferToUser': {
    body: { toUserPhone: 'text', toUserNickname: 'text', integralAmount: 'text', transferReason: 'text', communityId: 'id' },
  },

  'GET /app/points/item/list': {
    query: { ...pageFields, communityId: 'id', name: 'text' },
    answer: `id name pointsCost itemType coverImgUrl|coverImg categoryCodes stockType stock exchangeLimit userExchangedCount
      description`,
  },
  'POST /app/points/exchange': { body: { itemId: 'id', communityId: 'id', consumeCategory: 'text' } },
  'GET /app/points/order/my': {
    query: { ...pageFields, pointsStatus: 'text' },
    answer: 'total id itemName itemType itemCoverUrl|itemCover itemDescription pointsCost expireTime pointsStatus verifyCode',
  },
  'GET /app/points/order/verify/:code': { answer: 'itemName itemCoverUrl|itemCover orderNo' },
  'POST /app/points/order/verify': { body: { verifyCode: 'text' } },

  'GET /app/integerSignActivity/list': { query: { communityId: 'id' }, answer: 'id' },
  'GET /app/integerSignActivity/signRecords': { query: { communityId: 'id', yearMonth: 'text' }, answer: 'signDate' },
  'GET /app/integerSignActivity/:id': {
    answer: 'score todayScore consecutiveDays gradientConsecutiveDays bonusRewards day monthMaxIntegral',
  },
  'POST /app/integerSignActivity/sign': { body: { activityId: 'id' } },

  'GET /app/integerQuestionActivity/list': {
    query: { ...pageFields, communityId: 'id', enabled: 'text', id: 'id' },
    answer: `id dayQuestionNumber answered todayScore randomQuestions questionBankId questionContent questionType
      questionOptionList optionCode optionContent userAnswers questionId userAnswer correctAnswer`,
  },
  'GET /app/integerQuestionActivity/:id/questionOptionList': { answer: 'optionCode optionContent isCorrect' },
  'POST /app/integerQuestionActivity/submitAnswer': { body: { activityId: 'id', questionDetails: 'list' } },
}

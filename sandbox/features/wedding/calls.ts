/*
 * Describes the wedding endpoints as data: each method and path has the kinds of its query or body
 * fields, and where `answer` is given, the field names of the answer.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by the list and the detail of works, so both describe the same fields. The bar joins two
 * alternative names for the picture; the works in weddings.ts fill `carouselImageUrl`.
 */
const work = 'id configId workName description carouselImageUrl|coverImage content'

export const calls: Calls = {
  'GET /app/wedding/communityConfig': {
    query: { communityId: 'id' },
    answer: 'id remark contactPhone wechat communityName carouselImageUrl communityLongitude communityLatitude address',
  },
  'GET /app/wedding/work/list': {
    query: { ...pageFields, communityId: 'id', configStatus: 'text' },
    answer: work,
  },
  'GET /app/wedding/work/detail': { query: { id: 'id' }, answer: work },
  'GET /app/wedding/favorite/check': { query: { workId: 'id' } },
  'POST /app/wedding/favorite/toggle': { body: { communityId: 'id', workId: 'id' }, answer: 'isFavorite' },
  'GET /app/wedding/favorite/list': { query: pageFields, answer: 'id workId workName carouselImageUrl' },
  'POST /app/wedding/appointment/submit': {
    body: {
      configId: 'id', workId: 'id', customerName: 'text', sex: 'text', customerPhone: 'text', appointmentDate: 'text', orderSource: 'text',
      remark: 'text',
    },
  },
  'GET /app/wedding/appointment/myList': { query: pageFields, answer: 'orderNo orderStatus workName appointmentDate orderSource remark' },
}

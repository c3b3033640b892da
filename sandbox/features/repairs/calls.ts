/*
 * Declares the request and answer shapes of three groups of calls: repairs and complaints to the
 * property office, feedback to the neighbourhood, and community snapshots. Bodies shared by
 * several calls are defined once and extended where a call takes more. Answers are strings of
 * field names separated by spaces.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Serves both repairs and complaints, told apart by showType. A repair uses address and
 * appointmentTime, a complaint uses phone, and the handler picks what applies.
 */
const propertyFeedback = {
  showType: 'text', communityId: 'id', communityName: 'text', address: 'text', repairType: 'text', repairTypeName: 'text',
  description: 'text',
  mediaFile: 'text', voiceFile: 'text', appointmentTime: 'text', phone: 'text',
} as const
const neighborhoodFeedback = {
  communityName: 'text', neighborhoodId: 'id', feedbackType: 'text', feedbackTypeName: 'text', description: 'text', mediaFile: 'text',
  showType: 'text', phone: 'text',
} as const
const snapshot = { id: 'id', communityId: 'id', communityName: 'text', mediaFile: 'text', description: 'text' } as const

/**
 * Carries both mediaFile and mediaFileUrl, while the snapshot lists below name only the URL.
 */
const report = 'id userId description communityId communityName status createTime mediaFile mediaFileUrl solution'

/**
 * Three calls do more than their method or path suggests. Cancelling a repair is a GET that
 * changes the record. PUT on userCommunityFeedback carries the resident's edit as well as the
 * handling by staff, hence the additional repair and assignment fields. The neighbourhood save
 * creates a record when the body has no id and closes an existing one when it has.
 */
export const calls: Calls = {
  'GET /app/userCommunityFeedback/myList': {
    query: { ...pageFields, showType: 'number', repairProgress: 'text' },
    answer: 'id repairProgress communityName address repairType appointmentTime createTime description mediaFileUrl evaluateStar',
  },
  'GET /app/userCommunityFeedback/checkList': {
    query: { ...pageFields, showType: 'number', repairProgress: 'text' },
    answer: 'id repairProgress communityName address repairType createTime description mediaFileUrl',
  },
  'GET /app/userCommunityFeedback/communityWorkerList': { query: { communityId: 'id' }, answer: 'userId name' },
  'GET /app/userCommunityFeedback/cancel': { query: { id: 'id' } },
  'GET /app/userCommunityFeedback/:id': {
    answer: `id communityId communityName showType repairType repairProgress createTime address description mediaFile
      appointmentTime mediaFileUrl repairMethod repairFeedback isAssign assignUserId assignUserName isComplete
      repairFeedbackFile voiceFile phone`,
  },
  'POST /app/userCommunityFeedback': { body: propertyFeedback },
  'PUT /app/userCommunityFeedback': {
    body: {
      ...propertyFeedback, repairMethod: 'text', isAssign: 'text', assignUserId: 'id', assignUserName: 'text', isComplete: 'id',
      repairFeedback: 'text', repairFeedbackFile: 'text',
    },
    wholeRecord: true,
  },
  'POST /app/userCommunityFeedback/evaluate': { body: { evaluateStar: 'number' }, wholeRecord: true },

  'POST /app/neighborhoodFeedback/save': { body: { ...neighborhoodFeedback, isComplete: 'id' }, wholeRecord: true },
  'GET /app/neighborhoodFeedback/myList': {
    query: { ...pageFields, showType: 'number' },
    answer: 'id communityName feedbackType createTime description mediaFileUrl repairProgress repairFeedback',
  },
  'GET /app/neighborhoodFeedback/:id': {
    answer: `id neighborhoodId communityName feedbackType description mediaFile phone repairProgress createTime mediaFileUrl
      repairFeedback`,
  },

  'GET /app/userCommunitySnapshot/communityList': {
    query: { ...pageFields, communityId: 'id' },
    answer: 'id description status createTime mediaFileUrl',
  },
  'GET /app/userCommunitySnapshot/list': { query: pageFields, answer: 'id description status createTime mediaFileUrl' },
  'GET /app/userCommunitySnapshot/:id': { answer: report },
  'POST /app/userCommunitySnapshot': { body: snapshot },
  'PUT /app/userCommunitySnapshot': { body: snapshot, wholeRecord: true },
  'DELETE /app/userCommunitySnapshot/:id': {},
}

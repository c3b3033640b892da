/*
 * Describes the visitor requests as data: each key is a method and a path, and each entry names
 * the fields of the body, the query or the answer. The handlers for these paths are in visits.ts
 * and visitInvitations.ts.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Field names separated by spaces. Both lists of visits answer with these, and the request for one
 * visit adds four more.
 */
const visit = 'id communityName visitHouse visitorName visitTime approvalStatus approvalReason'

/**
 * The PUT names the two fields that change and sets wholeRecord, as its handler also reads the id
 * and compares other fields of the visit.
 */
export const calls: Calls = {
  'POST /app/userCommunityVisitorRecord': {
    body: {
      communityId: 'id', communityName: 'text', isTemporaryParking: 'text', houseId: 'id', visitHouse: 'text', visitorName: 'text',
      visitTime: 'text', visitLicensePlate: 'text', visitReason: 'text',
    },
  },
  'GET /app/userCommunityVisitorRecord/list': { query: pageFields, answer: visit },
  'GET /app/userCommunityVisitorRecord/visitorRecordByUserId': { query: { ...pageFields, approvalStatus: 'number' }, answer: visit },
  'GET /app/userCommunityVisitorRecord/:id': { answer: `${visit} visitLicensePlate visitReason approverName approvalTime` },
  'PUT /app/userCommunityVisitorRecord': { body: { approvalStatus: 'text', approvalReason: 'text' }, wholeRecord: true },

  'POST /app/visitorInvitation/addVisitorInvitation': {
    body: {
      visitorName: 'text', visitorCount: 'number', visitorReason: 'text', visitorDate: 'text', licensePlate: 'text', userHouseId: 'id',
    },
  },
  'GET /app/visitorInvitation/queryVisitorInvitationList': {
    query: pageFields,
    answer: 'id communityName doorNumber visitorName visitorDate',
  },
  'GET /app/visitorInvitation/:id': {
    answer: 'id communityName doorNumber visitorName visitorCount visitorReason visitorDate licensePlate',
  },
}

/*
 * Declares, for each house-binding request, the fields it takes in its query or body and the field
 * names its answer holds. Field sets used by several requests are shared constants, so an edit to
 * one changes every entry that spreads or interpolates it.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Sent both when applying and when editing. The PUT entry adds id to these same fields, because an
 * edit has to name the record it replaces.
 */
const application = {
  communityId: 'id', communityName: 'text', doorNumber: 'text', authName: 'text', identity: 'text', isDefault: 'text', authPhone: 'text',
  smsCode: 'text', houseId: 'id', isTemporaryParking: 'any',
} as const
const review = { ...pageFields, isOwner: 'number', completeFlag: 'number' } as const

const house = `id houseId userId communityId communityName doorNumber propertyName authName authPhone identity approvalStatus approvalTime
  approvalReason isUnbind isDefault`
/**
 * The short row of the two review lists; memberList extends it with the member's own details.
 */
const applicant = 'id communityName doorNumber authName approvalStatus'

export const calls: Calls = {
  'GET /app/userHouseInfo/myList': { query: { approvalStatus: 'text', isUnbind: 'number' }, answer: house },
  'POST /app/userHouseInfo': { body: application },
  'PUT /app/userHouseInfo': { body: { ...application, id: 'id' }, wholeRecord: true },
  'PUT /app/userHouseInfo/updateDefaultHouse': { body: { id: 'id', isDefault: 'text' } },
  'GET /app/userHouseInfo/cancel': { query: { id: 'id' } },
  'DELETE /app/userHouseInfo/:id': {},
  'GET /app/userHouseInfo/memberList': {
    query: { houseId: 'id', isUnbind: 'number', approvalStatus: 'text' },
    answer: `${applicant} userId avatar authPhone identity`,
  },
  'GET /app/userHouseInfo/houseList': { query: review, answer: applicant },
  'GET /app/userHouseInfo/queryCheckListForOwner': { query: review, answer: applicant },
  'GET /app/userHouseInfo/:id': { answer: house },
  'POST /app/userHouseInfo/houseCheckSubmit': { body: { id: 'id', approvalStatus: 'text', approvalReason: 'text' }, wholeRecord: true },
}

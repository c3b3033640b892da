/*
 * Describes the vehicle, parking-space and charging-pile requests as data: each key is a method
 * and path, and each value names the query, body and answer fields. The body shapes are constants
 * because creating and editing share them.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * With "as const" the values keep their literal types, such as 'text' and 'id', instead of
 * widening to string.
 */
const vehicle = { licensePlate: 'text', isDefault: 'text', communityId: 'id', houseId: 'id' } as const
/**
 * There is no status here because a new application doesn't send one; the PUT entry adds it to the
 * same shape.
 */
const chargingPile = {
  houseId: 'id', communityId: 'id', communityName: 'text', doorNumber: 'text', userId: 'id', nickName: 'text', phonenumber: 'text',
  idType: 'text', idFront: 'text', idBack: 'text', idCardNo: 'text', parkingSpaceName: 'text', parkingSpaceNo: 'id',
  parkingProperty: 'text', carPurchase: 'text', chargeBrand: 'text', chargeModel: 'text', applyCapacity: 'number',
  safetyCommitmentLetter: 'text', fireSafetyResponsibilityLetter: 'text',
} as const

/**
 * An answer is one string of field names separated by white space, so a long one may run over
 * several lines.
 */
export const calls: Calls = {
  'GET /app/userVehicle/list': { query: pageFields, answer: 'id licensePlate isDefault status' },
  'GET /app/userVehicle/:id': { answer: 'id licensePlate isDefault status communityId houseId' },
  'POST /app/userVehicle': { body: vehicle },
  'PUT /app/userVehicle': { body: vehicle, wholeRecord: true },
  'DELETE /app/userVehicle/:id': {},

  'GET /app/communityParkingSpace/list': { query: { communityId: 'id' }, answer: 'id parentId name' },
  'GET /app/communityChargePileApply/myList': {
    query: pageFields,
    answer: 'id communityName parkingSpaceName status applyTime auditOpinion propertyPermitUrl',
  },
  'GET /app/communityChargePileApply/:id': {
    answer: `id houseId communityId communityName doorNumber userId nickName phonenumber idType idFront idBack idCardNo parkingSpaceName
      parkingSpaceNo parkingProperty carPurchase chargeBrand chargeModel applyCapacity safetyCommitmentLetter
      fireSafetyResponsibilityLetter status applyTime auditOpinion`,
  },
  'POST /app/communityChargePileApply': { body: chargingPile },
  'PUT /app/communityChargePileApply': { body: { ...chargingPile, status: 'text' }, wholeRecord: true },
}

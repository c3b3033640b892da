/*
 * Marks which fields of a house record matter to a decision: the house, the person and the
 * approval state do, while reasons, times, pictures and parking don't.
 */
import type { UserHouseInfo } from '@/api/house'
import type { DecisiveFields } from '@/composables/useDecision'

export const decisiveHouseFields: DecisiveFields<UserHouseInfo> = {
  communityId: true, communityName: true, houseId: true, doorNumber: true, identity: true, userId: true, authName: true, authPhone: true,
  approvalStatus: true, isUnbind: true,
  id: false, approvalReason: false, approvalTime: false, isDefault: false, areaCode: false, emergencyPhone: false,
  isTemporaryParking: false, propertyName: false, avatar: false, icon: false, institutionId: false,
}

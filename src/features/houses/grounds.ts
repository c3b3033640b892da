import type { UserHouseInfo } from '@/api/house'
import type { DecisiveFields } from '@/composables/useDecision'

/**
 * The fields that matter when a user approves, rejects or removes a person in a house. If one of them has changed since the user opened the
 * record, the user has to look at the record again before deciding.
 */
export const decisiveHouseFields: DecisiveFields<UserHouseInfo> = {
  communityId: true, communityName: true, houseId: true, doorNumber: true, identity: true, userId: true, authName: true, authPhone: true,
  approvalStatus: true, isUnbind: true,
  id: false, approvalReason: false, approvalTime: false, isDefault: false, areaCode: false, emergencyPhone: false,
  isTemporaryParking: false, propertyName: false, avatar: false, icon: false, institutionId: false,
}

import type { UserHouseInfo } from '@/api/house'
import type { Grounds } from '@/composables/useDecision'

/** A decision about somebody in a house depends on these fields. If one has changed meanwhile, the user has to look again. */
export const grounds: Grounds<UserHouseInfo> = {
  communityId: true, communityName: true, houseId: true, doorNumber: true, identity: true, userId: true, authName: true, authPhone: true,
  approvalStatus: true, isUnbind: true,
  id: false, approvalReason: false, approvalTime: false, isDefault: false, areaCode: false, emergencyPhone: false,
  isTemporaryParking: false, propertyName: false, avatar: false, icon: false, institutionId: false,
}

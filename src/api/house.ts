/** A house bound to the user. */
export interface UserHouseInfo {
  /** The binding, not the house. */
  id: string | number
  houseId: string | number
  communityId: string | number
  communityName: string
  buildingName: string
  doorNumber: string
  /** "1" owner, "2" tenant, "3" friend. */
  identity: string
  /** "0" pending, "1" approved, "2" rejected. */
  approvalStatus: string
  isDefault: boolean | string
}

export interface Community {
  id: string | number
  communityId: string | number
  communityName: string
  areaCode: string
  longitude: number
  latitude: number
  emergencyPhone: string
}

/** A neighbourhood that the user joined. */
export interface JoinedNeighborhood {
  id: string | number
  neighborhoodId: string | number
  communityName: string
  areaCode: string
}

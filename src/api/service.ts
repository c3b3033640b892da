/** An entry of the service catalogue. */
export interface ServiceMenu {
  id: string
  /** "0" at the top level. */
  parentId: string
  menuName: string
  menuRoute: string
  menuType: string
  iconUrl: string
  enabled: string
  appId?: string
  originalId?: string
  badgeType?: string
  /** Comes from the home configuration, not from the user. */
  default?: boolean
}

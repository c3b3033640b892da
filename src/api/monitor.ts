export interface MonitorDevice {
  deviceCode: string
  deviceName: string
  /** A still picture of what it sees. */
  headerImage?: string
}

/** The cameras of a community or of a school. */
export interface MonitorGroup {
  community?: { communityName: string }
  school?: { schoolName: string }
  monitors: MonitorDevice[]
}

import { path, requestRecord, requestList, type PageRequest } from '@/api/request'

export interface MonitorDevice {
  deviceCode: string
  deviceName: string
  /** The address of a still picture from the camera. */
  headerImage?: string
}

export interface MonitorGroup {
  community?: { communityName: string }
  school?: { schoolName: string }
  monitors?: MonitorDevice[]
}

type Search = PageRequest & {
  keyword?: string
}

export const listCommunityMonitorGroups = (params: Search) => requestList<MonitorGroup>({ url: '/app/community/monitor/groupList', params })
export const listSchoolMonitorGroups = (params: Search) => requestList<MonitorGroup>({ url: '/app/school/monitor/groupList', params })
/** Returns the address of a video stream. The same address can't be used a second time. */
export const getMonitorFlvStream = (deviceCode: string) => requestRecord<string>({ url: path`/app/monitor/stream/flv/${deviceCode}` })

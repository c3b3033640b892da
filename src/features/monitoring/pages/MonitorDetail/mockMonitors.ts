/*
 * Builds a list of sample cameras from short tuples, once, when the module is loaded. `samples`
 * holds what differs from camera to camera, and the map at the end fills in the rest: the type
 * comes from the letters of the id, the model from the type, and the resolution and the live start
 * time from the place in the list. Inserting or moving a sample therefore changes these last two
 * values for the samples after it.
 */
import { envConfig } from '@/envConfig'
import { getImageUrl } from '@/utils/pictures'

/** What the camera shows. */
const monitorTypes = { publicPlace: 0, home: 1, service: 2 }
export const monitorModes = { live: 1, recorded: 2 }

/**
 * `liveUrl` and `startTime` are filled in for live cameras, `playbackUrl` and the two record times
 * for recorded ones, so check `monitorMode` before reading them.
 */
interface MockMonitor {
  id: string
  /** One of `monitorTypes`. */
  monitorType: number
  /** One of `monitorModes`. */
  monitorMode: number
  title: string
  address: string
  coverImageUrl: string
  liveUrl?: string
  playbackUrl?: string
  startTime?: string
  endTime?: string
  recordStartTime?: string
  recordEndTime?: string
  status?: string
  lastActiveTime?: string
  description?: string
  cameraInfo: CameraInfo
  serviceName?: string
  serviceDetail?: string
  serviceInfo?: { staffName: string, staffId: string, orderId: string }
  ownerInfo?: Contact
  clientInfo?: Contact
}

interface CameraInfo {
  model: string
  resolution: string
  angle: string
  nightVision: boolean
  twoWayAudio?: boolean
  motionDetection?: boolean
  smokeDetection?: boolean
  babyCryDetection?: boolean
}

interface Contact { name: string, phone: string }

const clip = (name: string) => getImageUrl(`video/${name}.mp4`)

/**
 * The last two members override generated values: `camera` inside `cameraInfo`, `more` in the
 * monitor itself. `more` replaces whole fields, so a `cameraInfo` in it would drop the generated
 * one.
 */
type Sample = [
  id: string, mode: number, title: string, address: string, clip: string, description: string,
  camera?: Partial<CameraInfo>, more?: Partial<MockMonitor>,
]

/**
 * The staff number is padded to three digits: 12 becomes S2025012, and 7 becomes S2025007.
 */
const service = (orderId: string, serviceName: string, serviceDetail: string, staffName: string, staff: number): Partial<MockMonitor> => ({
  serviceName, serviceDetail, serviceInfo: { staffName, staffId: `S2025${String(staff).padStart(3, '0')}`, orderId },
  clientInfo: { name: '王女士', phone: '13800000001' },
})

const { live, recorded } = monitorModes

/**
 * The explicit undefined values in the first sample have an effect: they are spread last, so they
 * wipe out the status, the last active time and the description.
 */
const samples: Sample[] = [
  ['PUB20251001000', live, '儿童上下学通道', '江畔小学东门至江畔云庭北门', 'garden', '', {},
    { status: undefined, lastActiveTime: undefined, description: undefined }],
  ['PUB20251001001', live, '小区正门', '江畔云庭正门岗亭', 'garden', '人员和车辆进出的正门'],
  ['PUB20251001002', live, '地下车库', '江畔云庭地下一层B区', 'safety', '车库主通道和充电车位'],
  ['PUB20251001003', recorded, '电梯轿厢', '江畔云庭3幢1单元', 'safety', '3幢1单元客梯内'],
  ['HOME20251001001', live, '客厅', '江畔云庭3幢1202室', 'cleaning', '客厅和阳台门', { twoWayAudio: true }],
  ['HOME20251001002', recorded, '入户门', '江畔云庭3幢1202室', 'safety', '门口有人停留时开始录像', { motionDetection: true }],
  ['HOME20251001003', live, '婴儿房', '江畔云庭3幢1202室', 'stretch', '婴儿床和换衣台', { twoWayAudio: true, babyCryDetection: true }],
  ['SVC20251001001', live, '临时照料服务', '江畔云庭2幢501室', 'stretch', '照料员陪孩子看绘本', {}, {
    ...service('TEMP20251019001', '临时照料', '2小时 | 3岁女孩', '李阿姨', 12), endTime: '2025-10-01 16:00:00',
  }],
  ['SVC20251001002', recorded, '住家照护服务', '金桂花园7幢302室', 'stretch', '照护员陪老人做椅上操', {},
    service('ELDER20251017001', '住家照护', '老人陪护 | 三餐照料', '张阿姨', 7)],
  ['SVC20251001003', live, '空调维修服务', '江畔云庭3幢1202室', 'cooling', '师傅检修挂机', { nightVision: false }, {
    ...service('REPAIR20251015001', '空调维修', '挂机 | 不制冷', '钱师傅', 31), endTime: '2025-10-01 11:00:00',
  }],
  ['PUB20251001004', live, '社区活动中心', '江畔云庭邻里中心1楼', 'stretch', '活动大厅和阅读角'],
  ['HOME20251001004', live, '厨房', '江畔云庭3幢1202室', 'kitchen', '灶台和油烟机', { smokeDetection: true }],
  ['SVC20251001004', recorded, '宠物洗护服务', '听澜雅苑2幢602室', 'cleaning', '宠物店洗护区', {},
    service('PET20251020001', '宠物洗澡美容', '泰迪 | 洗澡 | 修剪造型', '冯店长', 18)],
]

/**
 * Each id in `samples` must begin with one of these keys. Another prefix would give an undefined
 * type, and with it no proper model.
 */
const typesByPrefix: Record<string, number> = { PUB: monitorTypes.publicPlace, HOME: monitorTypes.home, SVC: monitorTypes.service }

/**
 * The order of the spreads decides which value wins. `camera` follows `nightVision: true`, so the
 * air conditioner sample can switch it off, and `more` beats everything before it. The sample at
 * index 7 starts at 07:00 and gets '2K', as 7 % 3 is 1; at index 10 the hours begin again at
 * 00:00.
 */
export const mockMonitors = samples.map(([id, monitorMode, title, address, video, description, camera, more], index): MockMonitor => {
  // 'HOME20251001001' without its trailing digits is 'HOME', which gives type 1 and so the model
  // WM-H2.
  const monitorType = typesByPrefix[id.replace(/\d+$/, '')]
  return {
    id, monitorType, monitorMode, title, address, description, coverImageUrl: envConfig.DEMO_COVER_IMAGE_URL,
    ...(monitorMode === live
      ? { liveUrl: clip(video), startTime: `2025-10-01 0${index % 10}:00:00` }
      : { playbackUrl: clip(video), recordStartTime: '2025-10-01 09:00:00', recordEndTime: '2025-10-01 10:30:00' }),
    status: 'online', lastActiveTime: '2025-10-01 15:20:00',
    cameraInfo: {
      model: `WM-${['D4', 'H2', 'S3'][monitorType]}`, resolution: ['4K', '2K', '1080P'][index % 3], angle: '110°广角',
      nightVision: true, ...camera,
    },
    ...(monitorType === monitorTypes.home && { ownerInfo: { name: '王女士', phone: '13800000001' } }),
    ...more,
  }
})

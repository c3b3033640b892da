/*
 * Keeps the home devices of each user in the phone's storage, as one record with a list per
 * category. Reading falls back to the samples where simulation is allowed and nothing is stored
 * yet. Callers read the record, change it and store it whole.
 */
import { canSimulate } from '@/platform/service'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { asList, asRecord } from '@/utils/shapes'

/**
 * These names are also the keys of the stored record. After a rename, lists stored under the old
 * key would no longer be read.
 */
export type DeviceCategory = 'video' | 'elderly'

export interface HomeDevice {
  icon: string
  name: string
  model: string
  deviceId: string
  /** "online", or any other text if the device is offline. */
  status: string
  bindTime: string
  location?: string
  lastData?: string
}

type Devices = Record<DeviceCategory, HomeDevice[]>

/** Sample devices, which the released app doesn't show, because users would take them for their own. */
const samples: Devices = {
  video: [
    {
      icon: 'icon/security-camera.png', name: '客厅摄像头', model: 'CV-C3 Pro', deviceId: 'CV8A21F0637', status: 'online',
      bindTime: '2025-06-18 19:20', location: '客厅电视柜', lastData: '画面正常，今日侦测到 3 次活动',
    },
    {
      icon: 'icon/bell.png', name: '入户可视门铃', model: 'DB-2', deviceId: 'DB2C0097751', status: 'offline', bindTime: '2025-03-02 10:05',
      location: '入户门',
    },
  ],
  elderly: [
    {
      icon: 'icon/stethoscope.png', name: '爸爸的血压计', model: 'BP-6', deviceId: 'BP6E5512480', status: 'online',
      bindTime: '2025-08-09 08:30', location: '主卧床头', lastData: '126/82 mmHg，心率 71',
    },
    {
      icon: 'icon/watch.png', name: '妈妈的手环', model: 'Band S', deviceId: 'BS03F7719064', status: 'online', bindTime: '2025-08-09 08:42',
      lastData: '今日 4862 步，睡眠 7 小时 10 分',
    },
  ],
}

export function listHomeDevices(): Devices {
  // A stored record wins even if both its lists are empty, because an object is truthy. So the
  // samples don't come back after the user has removed the last device.
  const { video, elderly } = asRecord<Devices>(getStorage(userKey('homeDevices')) || (canSimulate && samples))
  return { video: asList(video), elderly: asList(elderly) }
}

/**
 * This replaces both lists at once, so pass the unchanged category along with the changed one.
 */
export const storeHomeDevices = (devices: Devices) => setStorage(userKey('homeDevices'), devices)

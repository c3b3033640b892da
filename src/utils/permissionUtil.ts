import { isAndroid, isHarmony, isIos } from '@/platform/system'
import { checkLocationService, locate } from './permission/locationChecker'
import { requestPermission, type PermissionTexts } from './permission/permissionManager'

export { requestPermission }

const locationTexts = { title: '定位权限申请', content: '为了根据您的位置展示信息, 我们需要申请您设备的位置权限' }
const recordTexts = { title: '录音权限申请', content: '请允许应用访问您的麦克风进行录音' }

export const requestAudioPermission = (texts?: PermissionTexts) => requestPermission('record', { ...recordTexts, ...texts })

export async function findUserPosition(texts: PermissionTexts = locationTexts) {
  const isPhone = isAndroid || isIos || isHarmony
  if (isPhone && !await checkLocationService(texts.page)) return false
  if (isAndroid && !await requestPermission('location', texts)) return false
  if (!isPhone) return locate({ timeout: 6000 })
  return locate(isAndroid ? { withAddress: true } : { highAccuracy: true })
}

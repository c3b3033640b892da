/*
 * Finds the user's position by the steps each platform needs, and asks for the microphone. On
 * phones the location service is checked first, so no permission is asked for while it is off.
 * Android then needs the permission before it locates; iOS and HarmonyOS ask the user themselves
 * during the search.
 */
import { isAndroid, isHarmony, isIos } from '@/platform/system'
import { checkLocationService, locate, noteSystemRefusal, type PositionSearch } from './permission/locationChecker'
import { requestPermission, type PermissionTexts } from './permission/permissionManager'
import { wasRefusedLately } from './permission/refusals'

export { requestPermission }

const locationTexts = { title: '定位权限申请', content: '为了根据您的位置展示信息, 我们需要申请您设备的位置权限' }
const recordTexts = { title: '录音权限申请', content: '请允许应用访问您的麦克风进行录音' }

export const requestAudioPermission = (texts?: PermissionTexts) => requestPermission('record', { ...recordTexts, ...texts })

async function findOnAndroid({ withoutTap, greatestError, ...texts }: PermissionTexts & PositionSearch) {
  // Checked before the request, so a page that searches by itself doesn't ask again soon after a
  // refusal.
  if (withoutTap && wasRefusedLately('permission')) return false
  return await requestPermission('location', { ...locationTexts, ...texts }) && locate({ withAddress: true, greatestError })
}

export async function findUserPosition(search: PermissionTexts & PositionSearch = {}) {
  if (!isAndroid && !isIos && !isHarmony) return locate({ timeout: 6000, greatestError: search.greatestError })
  if (!await checkLocationService(search)) return false
  if (isAndroid) return findOnAndroid(search)
  const found = await locate({ highAccuracy: true })
  // A failed search may mean that the user has just refused, so the service is checked again.
  if (!found) await noteSystemRefusal()
  return found
}

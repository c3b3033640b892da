/*
 * Gives outside pages the phone's own functions: location, maps, sharing, links, calls, clipboard,
 * vibration and permissions. The handlers clean up the page's parameters, call a platform or
 * service function and turn its failure into a bridge error. Every method here is open to public
 * sites, so `chooseLocation` and `askPermission` look at the origin to hold back what only trusted
 * sites may do. Some answers come before the opened screen is finished with.
 */
import { envConfig } from '@/envConfig'
import { openLink } from '@/platform/appLinks'
import { tryToCopy } from '@/platform/clipboard'
import { toast } from '@/platform/dialogs'
import { choosePlace, openMap } from '@/platform/map'
import { dial } from '@/platform/phone'
import { toPosition } from '@/platform/position'
import { vibrate } from '@/platform/vibration'
import { isTrustedPageUrl } from '@/services/links/trustedSites'
import { launchMiniProgram, openWecomService, shareToWechat, type ShareRequest } from '@/services/links/wechat'
import { checkLocationService } from '@/utils/permission/locationChecker'
import type { PermissionKind, PermissionTexts } from '@/utils/permission/permissionManager'
import { findUserPosition, requestPermission } from '@/utils/permissionUtil'
import { mayLocate } from '../mayLocate'
import { createBridgeError } from '../protocol'
import type { BridgeCapability, BridgeContext, BridgeParams } from '../registry'

/**
 * Many handlers return this same object, so it must not be changed. The vibration handler makes a
 * copy before it adds `skipped`.
 */
const done = { success: true }
/**
 * The step's result is discarded, so a page learns only that it succeeded. A rejection passes
 * through unchanged.
 */
const doneAfter = async (step: Promise<unknown>) => {
  await step
  return done
}
/**
 * Null and undefined become an empty string, not the words 'null' or 'undefined', while 0 stays
 * '0'.
 */
const text = (value: unknown) => String(value ?? '')

async function getLocation(_params: BridgeParams, context: BridgeContext) {
  // The site's right to locate is settled first, so a refused site learns nothing about the
  // phone's location service.
  if (!await mayLocate(context)) throw createBridgeError('NO_PERMISSION', '定位失败或未授权')
  // If the check itself fails, we assume the service is on and let the search below decide.
  if (!await checkLocationService().catch(() => true)) throw createBridgeError('NO_PERMISSION', '定位服务未开启')
  const found = await findUserPosition()
  if (!found) throw createBridgeError('NO_PERMISSION', '定位失败或未授权')
  const { latitude, longitude, accuracy, address = '' } = found as typeof found & { accuracy?: number, address?: string }
  return { latitude, longitude, accuracy, address }
}

/**
 * `toPosition` takes the longitude first, the reverse of the order in which pages usually name the
 * two.
 */
const readPosition = ({ latitude, longitude }: BridgeParams) => toPosition(longitude, latitude)

async function chooseLocation(params: BridgeParams, { origin }: BridgeContext) {
  // Around the phone's position, the app chooses the nearest place. A site could open the map just before a tap, which would confirm it.
  const centre = readPosition(params) ?? (isTrustedPageUrl(origin) ? undefined : envConfig.addressDefaultCentre)
  // A rejection means the map failed, while an empty result means the user left without choosing.
  // The page gets a different error code for each.
  const place = await choosePlace(centre).catch(() => { throw createBridgeError('INTERNAL', '选择位置失败') })
  if (!place) throw createBridgeError('CANCELLED', '用户取消选择位置')
  return place
}

async function openLocation(params: BridgeParams, { isInView }: BridgeContext) {
  // The position is checked before the map loads, so a call without usable coordinates fails at
  // once. `scale` is optional: if it is missing, 0 or not a number, the zoom is 18.
  const position = readPosition(params)
  if (!position) throw createBridgeError('INVALID_PARAMS', '缺少 latitude/longitude')
  const map = await openMap().catch(() => { throw createBridgeError('INTERNAL', '打开地图失败') })
  // The user may have left the page while the map loaded.
  if (!await isInView()) throw createBridgeError('NO_AUTH', '当前页面不在前台')
  // The page gets its answer when the map opens, not when the user closes it.
  void map.openPlace({ ...position, name: text(params.name), address: text(params.address) }, { zoom: Number(params.scale) || 18 })
  return done
}

function openExternalUrl({ url }: BridgeParams) {
  if (!url) throw createBridgeError('INVALID_PARAMS', '缺少 url')
  // We don't wait for the link to open, so the success answer says only that the request was
  // passed on.
  void openLink(text(url))
  return done
}

async function setClipboard(params: BridgeParams) {
  // `data` is used only if `text` is null or undefined, so an empty `text` is still taken as
  // given.
  if (!await tryToCopy(text(params.text ?? params.data))) throw createBridgeError('INTERNAL', '复制失败')
  toast({ text: '已复制', icon: 'success' })
  return done
}

async function callPhone({ phoneNumber, phone }: BridgeParams) {
  if (!phoneNumber && !phone) throw createBridgeError('INVALID_PARAMS', '缺少 phoneNumber')
  // An empty `phoneNumber` falls back to `phone`. A dialler that throws and one that returns false
  // end in the same error.
  if (!await dial(text(phoneNumber || phone)).catch(() => false)) throw createBridgeError('INTERNAL', '拨号失败')
  return done
}

async function askPermission({ permissionKeys, keys, permission, options }: BridgeParams, { origin }: BridgeContext) {
  // Pages may send one key or a list under any of three names: 'camera' and ['camera'] both become
  // ['camera']. An empty list under the first name still wins over the others and ends in the
  // error below.
  const kinds = [permissionKeys || keys || permission || []].flat() as PermissionKind[]
  if (!kinds.length) throw createBridgeError('INVALID_PARAMS', '缺少 permissionKeys')
  // The user sees this as a question from Welmo, so only trusted sites may choose its text.
  const result = await requestPermission(kinds, isTrustedPageUrl(origin) ? options as PermissionTexts | undefined : undefined)
    .catch(() => { throw createBridgeError('NO_PERMISSION', '权限申请失败') })
  return { success: true, result }
}

/**
 * The vibration lasts 400 ms if `long` is set and 30 ms otherwise. If `vibrate` reports false, the
 * call still succeeds but is marked `skipped`, so a page need not treat it as an error.
 */
export const phoneCapabilities: BridgeCapability[] = [
  { method: 'location.get', level: 'public', covers: true, shared: true, handler: getLocation },
  { method: 'location.choose', level: 'public', covers: true, handler: chooseLocation },
  { method: 'location.open', level: 'public', covers: true, handler: openLocation },
  { method: 'share.wechat', level: 'public', covers: true, handler: params => doneAfter(shareToWechat(params as ShareRequest)) },
  { method: 'share.miniProgram', level: 'public', covers: true, handler: params => doneAfter(launchMiniProgram(params)) },
  { method: 'device.openExternalUrl', level: 'public', covers: true, handler: openExternalUrl },
  { method: 'device.openWecomService', level: 'public', covers: true, handler: params => doneAfter(openWecomService(params)) },
  { method: 'device.makePhoneCall', level: 'public', covers: true, handler: callPhone },
  { method: 'device.setClipboard', level: 'public', handler: setClipboard },
  { method: 'device.vibrate', level: 'public', handler: ({ long }) => vibrate(long ? 400 : 30) ? done : { ...done, skipped: true } },
  { method: 'permission.request', level: 'public', covers: true, handler: askPermission },
]

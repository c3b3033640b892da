import { toast } from '@/platform/dialogs'
import { queueModal } from '@/platform/pages'
import { permissions } from '@/platform/permissions'
import { isAndroid, isH5, isHarmony, isIos, isWeixinMiniProgram } from '@/platform/system'
import { noteUserAnswer } from './refusals'

export type PermissionKind = 'record' | 'camera' | 'location' | 'readStorage' | 'writeStorage'

export interface PermissionTexts {
  title?: string
  content?: string
  /** If the user has left this page, the app doesn't offer to open the phone's settings. */
  page?: string
}

const table: Record<PermissionKind, { android: string[], scope?: string }> = {
  record: { android: ['android.permission.RECORD_AUDIO'], scope: 'scope.record' },
  camera: { android: ['android.permission.CAMERA'], scope: 'scope.camera' },
  location: {
    android: ['android.permission.ACCESS_FINE_LOCATION', 'android.permission.ACCESS_COARSE_LOCATION'],
    scope: 'scope.userLocation',
  },
  readStorage: { android: ['android.permission.READ_EXTERNAL_STORAGE'] },
  writeStorage: { android: ['android.permission.WRITE_EXTERNAL_STORAGE'] },
}

const systemAsks = isIos || isHarmony || isH5

function namesOf(kind: PermissionKind) {
  if (systemAsks) return [kind]
  if (isAndroid) return table[kind]?.android ?? []
  return isWeixinMiniProgram ? [table[kind]?.scope ?? []].flat() : []
}

/** Returns true if the permission is granted, or if the phone's system will ask the user itself. */
export async function requestPermission(
  kinds: PermissionKind | PermissionKind[],
  { title = '权限申请', content = '请授权以继续使用功能', page }: PermissionTexts = {},
) {
  const names = [kinds].flat().flatMap(namesOf)
  if (!names.length) {
    console.warn('未找到对应平台的权限配置:', kinds)
    return false
  }
  if (systemAsks) return true
  try {
    return isAndroid ? await askAndroid(names, { title, content, page }) : await askEach(names, content)
  } catch (error) {
    console.error('权限申请异常:', error)
    toast('权限申请失败')
    return false
  }
}

/** A WeChat mini-program takes only one permission at a time. */
async function askEach(scopes: string[], content: string) {
  const service = await permissions()
  for (const scope of scopes) {
    if (await service.request([scope]) === 'granted') continue
    toast({ text: `${content}，如要继续请检查微信的权限`, duration: 3000 })
    return false
  }
  return true
}

/** If the app asks for several permissions, the answer doesn't say which one the user has refused. */
function notePosition(names: string[], isAllowed: boolean) {
  if (names.every(name => table.location.android.includes(name))) noteUserAnswer('permission', isAllowed)
}

async function askAndroid(names: string[], texts: PermissionTexts) {
  const answer = await (await permissions()).request(names)
  notePosition(names, answer === 'granted')
  // In the settings, the user may allow it.
  if (answer === 'never') void offerSettings(texts).then(isOpen => isOpen && notePosition(names, true))
  if (answer === 'denied') toast({ text: `${texts.content}，如要继续请重试`, duration: 3000 })
  return answer === 'granted'
}

async function offerSettings({ title, content, page }: PermissionTexts) {
  const question = { title, text: `${content}，权限已被永久拒绝，是否前往设置开启？`, confirmText: '去设置' }
  const answer = await queueModal(modal => modal(question), page)
  if (answer?.confirm) await (await permissions()).openSettings()
  return answer?.confirm
}

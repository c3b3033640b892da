import type { PermissionAnswer, PermissionPlugin } from './contract'
import { awaitOtherApp, awaitScreen } from './lifecycle'
import { position } from './position'
import { defineService, nativePlugin } from './service'

export type { PermissionAnswer } from './contract'

interface PermissionService {
  request: (names: string[]) => Promise<PermissionAnswer>
  openSettings: () => Promise<unknown>
}

async function tryMedia(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints)
  stream.getTracks().forEach(track => track.stop())
}

/** Only the user's refusal is an error, not a missing position. */
async function tryPosition() {
  const refused = 1
  await (await position()).locate({ timeout: 3000 }).catch((error) => { if (Object(error).code === refused) throw error })
}

const uses: [name: RegExp, use: () => Promise<unknown>][] = [
  [/record/i, () => tryMedia({ audio: true })],
  [/camera/i, () => tryMedia({ video: true })],
  [/location/i, tryPosition],
]

const inWebView: PermissionService = {
  async request(names) {
    const wanted = uses.filter(([name]) => names.some(asked => name.test(asked)))
    return Promise.all(wanted.map(([, use]) => use())).then(() => 'granted', () => 'denied')
  },
  openSettings: async () => {},
}

const precisePosition = 'android.permission.ACCESS_FINE_LOCATION'

async function askSystem(plugin: PermissionPlugin, names: string[]): Promise<PermissionAnswer> {
  const { answer } = await awaitScreen(plugin.ask({ names }), new Error('no answer from the system'))
  // Since Android 12, the user may allow only an approximate position. Some shells take that for a refusal.
  const others = names.filter(name => name !== precisePosition)
  return answer === 'never' && others.length && others.length < names.length ? askSystem(plugin, others) : answer
}

export const permissions = defineService<PermissionService>(() => {
  const plugin = nativePlugin('Permissions')
  return plugin
    ? {
        request: names => askSystem(plugin, names),
        openSettings: () => awaitOtherApp(plugin.openSettings()),
      }
    : inWebView
})

/** Explains a permission while the system asks for it. Some app stores demand this. */
export const permissionNotice = nativePlugin('PermissionNotice')

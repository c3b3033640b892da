/** The phone's permissions. */
import type { PermissionAnswer } from './contract'
import { position } from './position'
import { defineService, nativePlugin } from './service'

export type { PermissionAnswer } from './contract'

interface PermissionService {
  /** The system only asks the user for permissions that aren't granted yet. */
  ask: (names: string[]) => Promise<PermissionAnswer>
  openSettings: () => Promise<unknown>
}

async function tryMedia(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints)
  stream.getTracks().forEach(track => track.stop())
}

/** A position that can't be found isn't a refusal. */
async function tryPosition() {
  const refused = 1
  await (await position()).locate({ timeout: 3000 }).catch((error) => { if (Object(error).code === refused) throw error })
}

/**
 * A web view only asks for a permission when the app uses the device. The names differ: Android has RECORD_AUDIO, WeChat
 * scope.record. Other permissions, such as files, aren't needed in a web view.
 */
const uses: [name: RegExp, use: () => Promise<unknown>][] = [
  [/record/i, () => tryMedia({ audio: true })],
  [/camera/i, () => tryMedia({ video: true })],
  [/location/i, tryPosition],
]

const inWebView: PermissionService = {
  async ask(names) {
    const wanted = uses.filter(([name]) => names.some(asked => name.test(asked)))
    return Promise.all(wanted.map(([, use]) => use())).then(() => 'granted', () => 'denied')
  },
  openSettings: async () => {},
}

export const permissions = defineService<PermissionService>(() => {
  const plugin = nativePlugin('Permissions')
  return plugin
    ? {
        ask: async names => (await plugin.ask({ names })).answer,
        openSettings: () => plugin.openSettings(),
      }
    : inWebView
})

export const permissionNotice = nativePlugin('PermissionNotice')

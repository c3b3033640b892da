/** What the phone lets the app use. */
import type { PermissionAnswer } from './contract'
import { position } from './position'
import { defineService, nativePlugin } from './service'

export type { PermissionAnswer } from './contract'

interface PermissionService {
  /** The system only bothers the user for those that aren't granted yet. */
  ask: (names: string[]) => Promise<PermissionAnswer>
  openSettings: () => Promise<unknown>
}

async function tryMedia(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints)
  stream.getTracks().forEach(track => track.stop())
}

/** No satellite is no refusal. */
async function tryPosition() {
  const refused = 1
  await (await position()).locate({ timeout: 3000 }).catch((error) => { if (Object(error).code === refused) throw error })
}

/**
 * In a web view nothing can be asked for but by using it. Android and WeChat have names of their own for the same: RECORD_AUDIO,
 * scope.record. For anything else, such as files, no web view asks.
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

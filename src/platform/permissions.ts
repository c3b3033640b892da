/** What the phone lets the app use. */
import { position } from './position'
import { defineService, nativePlugin } from './service'

/** Of several permissions the worst answer counts; "never" means that the system won't ask again. */
export type PermissionAnswer = 'granted' | 'denied' | 'never'

interface PermissionService {
  /** The system only bothers the user for those that aren't granted yet. */
  ask: (names: string[]) => Promise<PermissionAnswer>
  openSettings: () => Promise<unknown>
}

interface PermissionPlugin {
  ask: (options: { names: string[] }) => Promise<{ answer: PermissionAnswer }>
  openSettings: () => Promise<void>
}

async function tryMedia(constraints: MediaStreamConstraints) {
  const stream = await navigator.mediaDevices.getUserMedia(constraints)
  stream.getTracks().forEach(track => track.stop())
}

/** In a web view nothing can be asked for but by using it. */
const uses: Record<string, () => Promise<unknown>> = {
  'scope.record': () => tryMedia({ audio: true }),
  'scope.camera': () => tryMedia({ video: true }),
  'scope.userLocation': async () => (await position()).locate({}),
}

const inWebView: PermissionService = {
  ask: names => Promise.all(names.map(name => uses[name]())).then(() => 'granted', () => 'denied'),
  openSettings: async () => {},
}

export const permissions = defineService<PermissionService>(() => {
  const plugin = nativePlugin<PermissionPlugin>('Permissions')
  return plugin
    ? {
        ask: async names => (await plugin.ask({ names })).answer,
        openSettings: () => plugin.openSettings(),
      }
    : inWebView
})

/** Tells the user what a permission is for while the system asks for it; only some shells have it. */
export const permissionNotice = nativePlugin<{ start: () => Promise<void>, stop: () => Promise<void> }>('PermissionNotice')

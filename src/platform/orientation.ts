import type { ShellPlugins } from './contract'
import { nativePlugin } from './service'

/** Most browsers don't let a page choose its orientation, and reject. */
const inBrowser = (): ShellPlugins['ScreenOrientation'] => {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>, unlock?: () => void } }
  return { lock: async () => orientation?.lock?.('portrait'), unlock: async () => orientation?.unlock?.() }
}

const turning = () => nativePlugin('ScreenOrientation') ?? inBrowser()

/** Keeps the screen upright even if the phone is turned. This does nothing on phones that don't allow it. */
export const lockPortrait = () => turning().lock({ orientation: 'portrait' }).catch(() => {})
export const unlockOrientation = () => void turning().unlock().catch(() => {})

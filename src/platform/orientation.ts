import type { ShellPlugins } from './contract'
import { nativePlugin } from './service'

/** Most browsers turn pages as they like, and say so by a rejection. */
const inBrowser = (): ShellPlugins['ScreenOrientation'] => {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>, unlock?: () => void } }
  return { lock: async () => orientation?.lock?.('portrait'), unlock: async () => orientation?.unlock?.() }
}

const turning = () => nativePlugin('ScreenOrientation') ?? inBrowser()

/** Keeps the screen upright however the phone is held, where the phone lets the app. */
export const holdUpright = () => turning().lock({ orientation: 'portrait' }).catch(() => {})
export const releaseScreen = () => void turning().unlock().catch(() => {})

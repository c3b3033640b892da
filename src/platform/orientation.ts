import type { ShellPlugins } from './contract'
import { nativePlugin } from './service'

/** Most browsers don't let a page choose its orientation, and reject. */
const inBrowser = (): ShellPlugins['ScreenOrientation'] => {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>, unlock?: () => void } }
  return { lock: async () => orientation?.lock?.('portrait'), unlock: async () => orientation?.unlock?.() }
}

const turning = () => nativePlugin('ScreenOrientation') ?? inBrowser()

/** Keeps the screen upright when the user turns the phone, if the phone allows that. */
export const lockPortrait = () => turning().lock({ orientation: 'portrait' }).catch(() => {})
export const unlockOrientation = () => void turning().unlock().catch(() => {})

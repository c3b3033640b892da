/*
 * Locks the screen upright through the native plugin if there is one, otherwise through the
 * browser, and ignores failures of either.
 */
import type { ShellPlugins } from './contract'
import { nativePlugin } from './service'

const inBrowser = (): ShellPlugins['ScreenOrientation'] => {
  const { orientation } = screen as unknown as { orientation?: { lock?: (to: string) => Promise<void>, unlock?: () => void } }
  // `async` gives the callers' `catch` a promise even if the browser lacks the method or throws at
  // once.
  return { lock: async () => orientation?.lock?.('portrait'), unlock: async () => orientation?.unlock?.() }
}

const turning = () => nativePlugin('ScreenOrientation') ?? inBrowser()

export const lockPortrait = () => turning().lock({ orientation: 'portrait' }).catch(() => {})
export const unlockOrientation = () => void turning().unlock().catch(() => {})

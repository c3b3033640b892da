import { defineService, nativePlugin } from './service'

/** Looks for a newer version. Code 0 says there is none; with any other the service shows its own page. */
interface AppUpdate {
  check: () => Promise<{ code: number, message: string }>
}

/** A browser has the newest version whenever it loads the app. */
const upToDate: AppUpdate = { check: async () => ({ code: 0, message: '当前已是最新版本' }) }

export const appUpdate = defineService<AppUpdate>(() => {
  const plugin = nativePlugin<AppUpdate>('AppUpdate')
  return plugin ? { check: () => plugin.check() } : upToDate
})

/*
 * Has the shell look for a newer version and passes its answer on; without the plug-in, `check`
 * answers at once with code 0, meaning up to date.
 */
import type { ShellPlugins } from './contract'
import { awaitScreen } from './lifecycle'
import { defineService, nativePlugin } from './service'

type AppUpdate = ShellPlugins['AppUpdate']

const upToDate: AppUpdate = { check: async () => ({ code: 0, message: '当前已是最新版本' }) }

export const appUpdate = defineService<AppUpdate>(() => {
  const plugin = nativePlugin('AppUpdate')
  return plugin ? { check: () => awaitScreen(plugin.check(), new Error('检查更新失败，请稍后重试')) } : upToDate
})

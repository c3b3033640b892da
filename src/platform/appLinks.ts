import { canSimulate, defineService, nativePlugin } from './service'

/** Opens another app of the phone by a link of its own scheme. */
export interface AppLinks {
  /** Rejects when no app takes the link. Some phones never tell that one did. */
  open: (url: string) => Promise<unknown>
}

const launcher = (plugin: { openUrl: (options: { url: string }) => Promise<{ completed: boolean }> }): AppLinks => ({
  async open(url) {
    const { completed } = await plugin.openUrl({ url })
    if (!completed) throw new Error('未安装对应的应用')
  },
})

const browser: AppLinks = {
  async open(url) {
    location.href = url
  },
}

export const appLinks = defineService<AppLinks>(() => {
  const plugin = nativePlugin<Parameters<typeof launcher>[0]>('AppLauncher')
  if (plugin) return launcher(plugin)
  return canSimulate ? import('./simulated/appLinks') : browser
})

/** Opens a page beside the app. */
export const openInBrowser = (url: string) =>
  Object.assign(document.createElement('a'), { href: url, target: '_blank', rel: 'noopener' }).click()

/*
 * Gives the app one interface for push notifications, whatever it runs on. Where the native `Push`
 * plug-in exists, calls go to it and its answers are unwrapped to plain values. Elsewhere a
 * simulation answers if `canSimulate` is true, and otherwise the calls do nothing, so callers need
 * no check of the platform.
 */
import { envConfig } from '@/envConfig'
import type { PushEvents, PushPlugin } from './contract'
import { createEvents } from './events'
import { canSimulate, defineService, nativePlugin } from './service'
import { isAndroid } from './system'

export type { PushEvents } from './contract'

export interface PushClient {
  start: () => Promise<unknown>
  /** Empty until the phone is registered. */
  registrationId: () => Promise<string>
  on: <Name extends keyof PushEvents>(name: Name, listener: PushEvents[Name]) => unknown
  setBadge: (count: number) => Promise<unknown>
  /** Android only: returns the tapped notification that opened the app. A second call doesn't return it again. */
  takeLaunchMessage: () => Promise<string>
  reportOpened: (messageId: string) => Promise<unknown>
  /** A phone ignores commands that it doesn't know. */
  run: (command: string, options?: object) => Promise<unknown>
}

const android = { notificationChannel: { id: 'jpush_message', name: '消息通知', description: '接收推送消息通知' } }
const ios = { appKey: envConfig.JG_JPUSH_KEY, channel: 'App Store', production: true }

const onPhone = (plugin: PushPlugin): PushClient => ({
  start: () => plugin.start(isAndroid ? android : ios),
  registrationId: async () => (await plugin.getRegistrationId()).id ?? '',
  // The plug-in wraps what it sends in `data`. Listeners get only the content, as they do from
  // `createEvents`.
  on: (name, listener) => plugin.addListener(name, ({ data }) => listener(data)),
  setBadge: count => plugin.setBadge({ count }),
  // Without Android, the plug-in isn't asked, and the result is the same empty string as for a
  // missing message.
  takeLaunchMessage: async () => isAndroid ? (await plugin.takeLaunchMessage()).message ?? '' : '',
  reportOpened: messageId => plugin.reportOpened({ messageId }),
  run: async (command, options) => (await plugin.run({ command, options })).answer,
})

/**
 * Asynchronous because the simulation is loaded only when needed. It gets `emit`, so its events
 * reach the listeners that were added through `on`.
 */
async function withoutPlugin(): Promise<PushClient> {
  const events = createEvents<PushEvents>()
  const { on } = events
  if (canSimulate) return { on, ...(await import('./simulated/push')).simulatePush(events.emit) }
  const nothing = async () => undefined
  return {
    on, start: nothing, registrationId: async () => '', setBadge: nothing, takeLaunchMessage: async () => '',
    reportOpened: nothing, run: nothing,
  }
}

const plugin = nativePlugin('Push')
/** Browsers and mini-programs get no notifications. */
export const hasPush = canSimulate || Boolean(plugin)

export const pushClient = defineService<PushClient>(() => plugin ? onPhone(plugin) : withoutPlugin())

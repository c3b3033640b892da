/*
 * Plays the phone's push service by asking the server for new notifications at a fixed interval,
 * once `start` has run. Each one becomes a `notified` event and usually a banner, and a tap on the
 * banner becomes a `tapped` event. The stored answer to the permission question decides whether
 * banners appear.
 */
import { closeNotify, showNotify } from 'vant/es/notify'
import 'vant/es/notify/style'
import './push.css'
import { envConfig } from '@/envConfig'
import { onAnyPage } from '../dialogs'
import { http } from '../http'
import type { PushClient, PushEvents } from '../push'
import { getStorage, setStorage } from '../storage'

interface Notification { msg_id: string, title: string, content: string, n_extras: string }

const interval = 3000
/**
 * Holds `granted` or `refused`, and nothing until the user has been asked.
 */
const answerKey = 'simulated_notifications'

const id = 'simulated-phone'

type Emit = <Name extends keyof PushEvents>(name: Name, ...args: Parameters<PushEvents[Name]>) => unknown

function show({ msg_id, title, content, n_extras }: Notification, emit: Emit) {
  emit('notified', JSON.stringify({ msgId: msg_id, notificationTitle: title, notificationContent: content }))
  // The event above is sent even after a refusal, which holds back only the banner.
  if (getStorage(answerKey) === 'refused') return
  showNotify({
    className: 'phone-notification', message: `${title}\n${content}`, duration: 6000,
    onClick: () => {
      closeNotify()
      emit('tapped', JSON.stringify({ msgId: msg_id, notificationExtras: n_extras }))
    },
  })
}

async function showNewOnes(emit: Emit) {
  if (document.hidden) return
  // A failed request counts as no reply, so this round is skipped and the next one asks again.
  const reply = await http({ url: `${new URL(envConfig.BASE_URL).origin}/push`, withCredentials: true }).reply.catch(() => undefined)
  if (reply?.status !== 200) return
  for (const notification of JSON.parse(reply.text) as Notification[]) show(notification, emit)
}

export function simulatePush(emit: Emit): Omit<PushClient, 'on'> {
  return {
    async start() {
      emit('registered', id)
      // `emit` is handed to each round as its argument. The first round comes after 3000 ms, not
      // at once.
      setInterval(showNewOnes, interval, emit)
    },
    registrationId: async () => id,
    setBadge: async () => {},
    // The message can be taken only once: it is removed from the address, so a reload doesn't
    // deliver it again. The history entry keeps its state.
    async takeLaunchMessage() {
      const address = new URL(location.href)
      const message = address.searchParams.get('notification') ?? ''
      address.searchParams.delete('notification')
      if (message) history.replaceState(history.state, '', address)
      return message
    },
    reportOpened: async () => {},
    async run(command) {
      if (command === 'clearAllNotifications') closeNotify()
      if (command === 'checkPermission') return getStorage(answerKey) === 'granted'
      // Once there is an answer, the question isn't shown again.
      if (command !== 'requestPermission' || getStorage(answerKey)) return
      const { confirm } = await onAnyPage.modal({ title: '“Welmo”想给您发送通知', text: '模拟：手机系统的询问', cancelText: '不允许', confirmText: '允许' })
      setStorage(answerKey, confirm ? 'granted' : 'refused')
    },
  }
}

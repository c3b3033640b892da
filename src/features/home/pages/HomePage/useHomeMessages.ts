/*
 * Loads the unread count and a preview of unread messages, and passes the count on to the home
 * badge. Besides the caller, the `refreshHomeMessages` event starts a load, and so does the
 * network's return if the last load failed.
 */
import { onScopeDispose, ref, shallowRef } from 'vue'
import { getUnreadCount, readStates, type UserMessage } from '@/api/message'
import { takeLatest } from '@/composables/takeLatest'
import { listUserMessage } from '@/features/account/api/messages'
import { onAppEvent } from '@/platform/appEvents'
import { network } from '@/platform/network'
import { updateHomeMessageBadge, updateMineMessageBadge } from '@/services/links/userMessage'
import { store } from '@/store'

export function useHomeMessages() {
  const unreadCount = ref(0)
  const preview = shallowRef<UserMessage[]>()
  const failed = ref(false)

  const showLatest = takeLatest<[number, { rows?: UserMessage[] }]>(([count, page]) => {
    unreadCount.value = count
    preview.value = page.rows ?? []
  })

  async function load() {
    updateMineMessageBadge(0)
    if (store.token) {
      try {
        // `Promise.all` makes the two answers succeed or fail together, so the count and the
        // preview come from the same load.
        await showLatest(Promise.all([getUnreadCount(), listUserMessage({ pageNum: 1, pageSize: 2, readStatus: readStates.unread })]))
      } catch (error) {
        // Returning here keeps the old count, preview and home badge until a later load succeeds.
        failed.value = true
        return console.warn('获取我的消息失败', (error as { code?: unknown }).code)
      }
    }
    failed.value = false
    // The user may have signed out while the messages were loading.
    if (!store.token) {
      unreadCount.value = 0
      preview.value = []
    }
    updateHomeMessageBadge(unreadCount.value)
  }

  onAppEvent('refreshHomeMessages', load)
  onScopeDispose(network.on('return', () => void (failed.value && load())))
  return { unreadCount, preview, failed, load }
}

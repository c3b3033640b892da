import { ref, shallowRef } from 'vue'
import { getUnreadCount, listUserMessage, type UserMessage } from '@/api/message'
import { onAppEvent } from '@/platform/appEvents'
import { updateHomeMessageBadge, updateMineMessageBadge } from '@/services/links/userMessage'
import { store } from '@/store'

/** The number of unread messages and the two newest of them, which aren't there before the first answer. */
export function useHomeMessages() {
  const unreadCount = ref(0)
  const preview = shallowRef<UserMessage[]>()

  async function load() {
    updateMineMessageBadge(0)
    if (store.token) {
      try {
        const [count, page] = await Promise.all([
          getUnreadCount(),
          listUserMessage({ pageNum: 1, pageSize: 2, readStatus: '0' }),
        ])
        unreadCount.value = count
        preview.value = page.rows ?? []
      } catch (error) {
        preview.value ??= []
        return console.warn('at pages/home: 获取我的消息失败', (error as { code?: unknown }).code)
      }
    }
    // Signed out, or meanwhile: nobody's messages.
    if (!store.token) {
      unreadCount.value = 0
      preview.value = []
    }
    updateHomeMessageBadge(unreadCount.value)
  }

  onAppEvent('refreshHomeMessages', load)
  return { unreadCount, preview, load }
}

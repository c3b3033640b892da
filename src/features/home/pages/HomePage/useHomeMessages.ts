import { ref, shallowRef } from 'vue'
import { getUnreadCount, type UserMessage } from '@/api/message'
import { listUserMessage } from '@/features/account/api/messages'
import { onAppEvent } from '@/platform/appEvents'
import { updateHomeMessageBadge, updateMineMessageBadge } from '@/services/links/userMessage'
import { store } from '@/store'

/** The number of unread messages and the two newest of them, which aren't there before the first answer; that may be missing. */
export function useHomeMessages() {
  const unreadCount = ref(0)
  const preview = shallowRef<UserMessage[]>()
  const failed = ref(false)

  async function load() {
    updateMineMessageBadge(0)
    const { token } = store
    if (token) {
      try {
        const [count, page] = await Promise.all([
          getUnreadCount(),
          listUserMessage({ pageNum: 1, pageSize: 2, readStatus: '0' }),
        ])
        // Another user's, who has signed in meanwhile, are asked for by themselves.
        if (token !== store.token && store.token) return
        unreadCount.value = count
        preview.value = page.rows ?? []
      } catch (error) {
        failed.value = true
        return console.warn('获取我的消息失败', (error as { code?: unknown }).code)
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
  return { unreadCount, preview, failed, load }
}

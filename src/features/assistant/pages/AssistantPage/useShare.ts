import { inject, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { runOnce } from '@/composables/runOnce'
import { envConfig } from '@/envConfig'
import { createShare, getConversation } from '@/features/assistant/api/assistant'
import { isRow, toBubbles, type Bubble } from '@/features/assistant/bubbles'
import { copyText } from '@/platform/clipboard'
import { showLoading, toast } from '@/platform/dialogs'
import { shareToWechatSession } from '@/services/links/wechat'
import { getImageUrl } from '@/utils/pictures'
import type { useConversation } from './useConversation'

/** Chooses messages of a conversation, and gives them away as a link or as a picture. */
export function useShare({ messages, isLoading, ofThis }: ReturnType<typeof useConversation>) {
  /** The ids of the chosen ones, in the order in which they were ticked; missing while nothing is shared. */
  const selected = ref<string[]>()
  /** What is being drawn as a picture. */
  const drawn = shallowRef<Bubble[]>()

  const start = runOnce(async () => {
    if (isLoading.value) return
    const asked = ofThis()
    const hideLoading = showLoading('获取消息ID中...')
    const known = await getConversation(asked).catch(() => toast('网络错误，请稍后重试')).finally(hideLoading)
    if (!known || isLoading.value || ofThis().conversationId !== asked.conversationId) return
    // Only the server's own messages have ids, and it may have other ones than those that grew here.
    messages.value = toBubbles(known, messages.value)
    selected.value = messages.value.filter(message => isRow(message)).flatMap(({ id }) => id ?? [])
  })
  const end = () => void (selected.value = undefined)

  function toggle(id: string) {
    const chosen = selected.value ?? []
    selected.value = chosen.includes(id) ? chosen.filter(other => other !== id) : [...chosen, id]
  }

  /** Nothing when there is none: the user has been told by then. */
  async function makeLink() {
    if (!selected.value?.length) return void toast('请至少选择一条消息')
    const hideLoading = showLoading('生成分享链接中...')
    try {
      const code = await createShare({ ...ofThis(), messageIds: selected.value })
      return `${envConfig.SITE_URL}/#/pagesSub/aiCorvi/shareView?code=${encodeURIComponent(code)}`
    } catch (error) {
      toast('code' in Object(error) ? '生成分享链接失败' : '网络请求失败，请稍后重试')
    } finally {
      hideLoading()
    }
  }

  async function copyLink(told = '链接已复制', known?: string) {
    const link = known ?? await makeLink()
    if (link && await copyText(link, told)) end()
  }

  const shareLink = runOnce(async () => {
    const href = await makeLink()
    if (!href) return
    await shareToWechatSession({
      type: 0, title: 'Corvi聊天分享', summary: '点击查看我们的聊天内容', href, imageUrl: getImageUrl('assistant/share.png'),
      onSuccess() {
        toast({ text: '分享成功', icon: 'success' })
        end()
      },
      onFail: error => String(Object(error).errMsg).includes('cancel') || copyLink('链接已复制，请手动分享给微信好友', href),
    }).catch(() => {})
  })

  function draw(chosen = messages.value.filter(({ id }) => id && selected.value?.includes(id))) {
    if (chosen.length) drawn.value = chosen
    else toast('请至少选择一条消息')
  }

  return { selected, drawn, start, end, toggle, copyLink: runOnce(() => copyLink()), shareLink, draw }
}

type Share = ReturnType<typeof useShare>
const key: InjectionKey<Share> = Symbol('share')
export const provideShare = (share: Share) => provide(key, share)
export const useSharing = () => inject(key)!

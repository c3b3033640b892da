/*
 * Lets the user share messages of a conversation as a link, through WeChat or as a picture. It
 * begins by loading the stored messages, since only those have the ids by which messages are
 * selected. The selection then feeds the link and the picture, and is cleared once a link was
 * copied or shared. The lower part hands this state to child components, and tells them whether
 * they are being drawn for a picture.
 */
import { inject, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { runOnce } from '@/composables/runOnce'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { envConfig } from '@/envConfig'
import { createShare, getConversation } from '@/features/assistant/api/assistant'
import { isVisibleBubble, toBubbles, type Bubble } from '@/features/assistant/bubbles'
import { copyText } from '@/platform/clipboard'
import { pageDialogs, toast } from '@/platform/dialogs'
import { shareTypes } from '@/platform/wechat'
import { isCancelledShare, shareToWechatSession } from '@/services/links/wechat'
import { getImageUrl } from '@/utils/pictures'
import type { useConversation } from './useConversation'

export function useShare({ messages, isLoading, currentIds }: ReturnType<typeof useConversation>) {
  const { showLoading } = pageDialogs()
  const isOnTop = useIsOnTop()
  /** `undefined` means that the user isn't sharing. */
  const selected = ref<string[]>()
  /** The messages in the picture that the user shares. */
  const drawn = shallowRef<Bubble[]>()

  const start = runOnce(async () => {
    if (isLoading.value) return
    const ids = currentIds()
    const hideLoading = showLoading('获取消息ID中...')
    // `null` means that no answer has come.
    const stored = await getConversation(ids).catch(error => 'code' in Object(error) ? undefined : null).finally(hideLoading)
    // An error with a `code` is an answer of the server and becomes `undefined`; one without
    // becomes `null`. Object() keeps `in` from throwing if the error is a primitive.
    if (!stored) return toast(stored === null ? '网络错误，请稍后重试' : '获取消息ID失败')
    // During the wait, the user may have asked something or opened another conversation. The
    // loaded messages would then overwrite the wrong ones.
    if (isLoading.value || currentIds().conversationId !== ids.conversationId) return
    // Sharing needs the messages' ids, which come from the server.
    messages.value = toBubbles(stored, messages.value)
    // Sharing starts with the visible messages selected; those without an id are left out.
    selected.value = messages.value.filter(message => isVisibleBubble(message)).flatMap(({ id }) => id ?? [])
  })
  const end = () => void (selected.value = undefined)

  function toggle(id: string) {
    const chosen = selected.value ?? []
    selected.value = chosen.includes(id) ? chosen.filter(other => other !== id) : [...chosen, id]
  }

  // Returns undefined after it has shown a toast, so callers just stop. The code is encoded
  // because it becomes part of a query.
  async function createLink(lostText: string) {
    if (!selected.value?.length) return void toast('请至少选择一条消息')
    const hideLoading = showLoading('生成分享链接中...')
    try {
      const code = await createShare({ ...currentIds(), messageIds: selected.value })
      return `${envConfig.SITE_URL}/#/pagesSub/aiCorvi/shareView?code=${encodeURIComponent(code)}`
    } catch (error) {
      toast('code' in Object(error) ? '生成分享链接失败' : lostText)
    } finally {
      hideLoading()
    }
  }

  async function copyLink(message = '链接已复制', link?: string) {
    const address = link ?? await createLink('网络请求失败，请稍后重试')
    // The selection stays if copying didn't succeed, so the user can try again.
    if (address && isOnTop() && await copyText(address, message)) end()
  }

  const shareLink = runOnce(async () => {
    const href = await createLink('网络错误，请稍后重试')
    if (!href) return
    await shareToWechatSession({
      type: shareTypes.page, title: 'Corvi聊天分享', summary: '点击查看我们的聊天内容', href, imageUrl: getImageUrl('assistant/share.png'),
      onSuccess() {
        toast({ text: '分享成功', icon: 'success' })
        end()
      },
      onFail(error) {
        // Closing WeChat's dialog isn't a failure. After a real one, the link that already exists
        // is copied, without creating a second share.
        if (!isCancelledShare(error)) void copyLink('链接已复制，请手动分享给微信好友', href)
      },
    }).catch(() => {})
  })

  // Without an argument, this draws the selected messages in the order of the conversation, not in
  // the order of the taps.
  function draw(chosen = messages.value.filter(({ id }) => id && selected.value?.includes(id))) {
    if (chosen.length) drawn.value = chosen
    else toast('请至少选择一条消息')
  }

  // The wrapper around copyLink drops arguments, so a click event can't end up as the message.
  return { selected, drawn, start, end, toggle, copyLink: runOnce(() => copyLink()), shareLink, draw }
}

type Share = ReturnType<typeof useShare>
const key: InjectionKey<Share> = Symbol('share')
export const provideShare = (share: Share) => provide(key, share)
/**
 * This needs a component above it that has called provideShare; without one the result is
 * undefined in spite of the type.
 */
export const useProvidedShare = () => inject(key)!

const pictureKey: InjectionKey<boolean> = Symbol('picture')
/** Friends see the picture, so it doesn't show where the user lives, nor their phone number. */
export const markAsPicture = () => provide(pictureKey, true)
export const useIsPicture = () => inject(pictureKey, false)

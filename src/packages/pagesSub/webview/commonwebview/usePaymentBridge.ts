import { onScopeDispose, watch, type Ref } from 'vue'
import { onPageShow, push, usePage } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import { isTrustedPageUrl } from '@/services/bridge/securityConfig'
import { takeReturnAddress } from '@/services/bridge/webviewReturn'

const bridge = '/pagesSub/pay/mpPayBridge?'

/**
 * In the mini-program an outside page pays through the bridge page: it asks for that one by a message {navigateTo: address},
 * and is shown again at the address that holds the answer.
 */
export function usePaymentBridge(address: Ref<string | undefined>) {
  if (!isWeixinMiniProgram) return
  const page = usePage()

  function onMessage({ data, origin }: MessageEvent) {
    const { navigateTo } = Object(data)
    if (page.shown && String(navigateTo).startsWith(bridge) && isTrustedPageUrl(origin)) void push(navigateTo)
  }
  addEventListener('message', onMessage)
  onScopeDispose(() => removeEventListener('message', onMessage))

  watch(address, url => void (url && setStorage('mp-pay-bridge:last-webview-url', { url })))
  onPageShow(() => {
    const { url, title } = takeReturnAddress()
    if (url) address.value = url
    if (title) page.title = title
  })
}

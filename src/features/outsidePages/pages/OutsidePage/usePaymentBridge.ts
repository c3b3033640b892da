/*
 * In the WeChat mini-program, stores the outside page's address when it changes and, whenever the
 * page shows, takes over an address and title left for its `visit`. Elsewhere it does nothing.
 */
import { watch, type Ref } from 'vue'
import { takeReturnAddress } from '@/features/outsidePages/webviewReturn'
import { onPageShow, usePage } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import { userKey } from '@/store/userKey'

export function usePaymentBridge(address: Ref<string | undefined>) {
  if (!isWeixinMiniProgram) return
  const page = usePage()
  watch(address, url => void (url && setStorage(userKey('mp-pay-bridge:last-webview-url'), { url })))
  onPageShow(() => {
    const { url, title } = takeReturnAddress(page.visit)
    if (url) address.value = url
    if (title) page.title = title
  })
}

import { watch, type Ref } from 'vue'
import { takeReturnAddress } from '@/features/outsidePages/webviewReturn'
import { onPageShow, usePage } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { isWeixinMiniProgram } from '@/platform/system'
import { userKey } from '@/store/userKey'

/** In WeChat's mini-program, an outside page pays through `MiniProgramPayment`, and opens again with the answer in its address. */
export function usePaymentBridge(address: Ref<string | undefined>) {
  if (!isWeixinMiniProgram) return
  const page = usePage()
  // `MiniProgramPayment` returns to this address if the outside page doesn't name one.
  watch(address, url => void (url && setStorage(userKey('mp-pay-bridge:last-webview-url'), { url })))
  onPageShow(() => {
    const { url, title } = takeReturnAddress()
    if (url) address.value = url
    if (title) page.title = title
  })
}

import { modal } from '@/platform/dialogs'
import { toYuan } from '@/utils/money'

/** The service has the last word on a price, but nobody pays another one than they have seen. */
export async function agreesToPrice(due: unknown, shown: unknown) {
  const [now, before] = [due, shown].map(toYuan)
  if (now === before) return true
  const { confirm } = await modal({
    title: '金额有变化', text: `该订单现在应付 ${now}，页面显示的是 ${before}，是否继续支付？`, confirmText: '继续支付', cancelText: '再想想',
  })
  return confirm
}

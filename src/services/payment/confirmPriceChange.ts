import { modal } from '@/platform/dialogs'
import { toYuan } from '@/utils/money'

/**
 * If the server's price (`due`) differs from the price that the user has seen (`shown`), asks whether the user wants to pay the new price.
 * Returns whether the payment may go on.
 */
export async function confirmPriceChange(due: unknown, shown: unknown) {
  const [now, before] = [due, shown].map(toYuan)
  if (now === before) return true
  const { confirm } = await modal({
    title: '金额有变化', text: `应付金额已由 ${before} 变为 ${now}，是否继续支付？`, confirmText: '继续支付', cancelText: '再想想',
  })
  return confirm
}

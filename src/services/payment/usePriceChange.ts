/** Asks a user who would pay another price than the one on the screen. */
import { pageDialogs } from '@/platform/dialogs'
import { toYuan } from '@/utils/money'

export function usePriceChange() {
  const { modal } = pageDialogs()
  return {
    /** `due` is the server's price, and `shown` is the price that the user has seen. */
    async confirmPriceChange(due: unknown, shown: unknown) {
      const [now, before] = [due, shown].map(toYuan)
      if (now === before) return true
      const { confirm } = await modal({
        title: '金额有变化', text: `应付金额已由 ${before} 变为 ${now}，是否继续支付？`, confirmText: '继续支付', cancelText: '再想想',
      })
      return confirm
    },
  }
}

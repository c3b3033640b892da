/*
 * Keeps four figures in one reactive object and fills them by separate requests, which `loadAll`
 * starts without waiting for them. Each figure changes as soon as its own answer arrives. Signed
 * out, all of them go back to zero and nothing is asked.
 */
import { reactive } from 'vue'
import { getMyCouponAvailableCount } from '@/api/coupon'
import { getUserIntegral } from '@/api/points'
import { getMyCardAvailableCount } from '@/api/servicePackage'
import { queryUserBalance } from '@/api/wallet'
import { store } from '@/store'

/** The figures over the me tab. Each load fails alone and leaves what was shown. */
export function useCounters() {
  const counters = reactive({ points: 0, cards: 0, coupons: 0, balance: '0.00' })

  // `show` runs inside the `try` too, so an answer that it can't read is logged like a failed
  // request.
  async function load<Answer>(name: string, ask: () => Promise<Answer>, show: (answer: Answer) => void) {
    try {
      show(await ask())
    } catch (error) {
      console.warn(`at pages/mime: ${name}`, (error as { code?: unknown }).code)
    }
  }

  function loadAll() {
    if (!store.token) return void Object.assign(counters, { points: 0, cards: 0, coupons: 0, balance: '0.00' })
    const { communityId } = store
    // The balance is text with two decimals: 12.5 becomes "12.50", and a missing one "0.00".
    void load('获取余额失败', queryUserBalance, data => (counters.balance = Number(data?.balance ?? 0).toFixed(2)))
    // Points belong to a community; without one, the last figure stays.
    if (communityId) {
      void load('获取积分失败', () => getUserIntegral({ communityId }), data => (counters.points = data?.totalIntegral ?? 0))
    }
    void load('获取优惠券数量失败', getMyCouponAvailableCount, count => (counters.coupons = count ?? 0))
    void load('获取可用卡券数量失败', getMyCardAvailableCount, count => (counters.cards = Number(count ?? 0)))
  }

  return { counters, loadAll }
}

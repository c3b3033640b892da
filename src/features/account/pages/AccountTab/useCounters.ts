import { computed, ref } from 'vue'
import { getMyCouponAvailableCount } from '@/api/coupon'
import { getUserIntegral } from '@/api/points'
import { userChanges } from '@/api/request'
import { queryUserBalance } from '@/api/wallet'
import { takeLatest } from '@/composables/takeLatest'
import { getMyCardAvailableCount } from '@/features/account/api/cardCount'
import { store } from '@/store'

const none = { points: 0, cards: 0, coupons: 0, balance: '0.00' }

/** The figures over the me tab; a user's aren't there before their first answers. Each load fails alone and leaves what was shown. */
export function useCounters() {
  const own = ref<Partial<typeof none>>({})
  const counters = computed(() => store.token ? own.value : none)

  function counter<Answer>(name: string, ask: () => Promise<Answer>, show: (answer: Answer) => unknown) {
    const take = takeLatest(show)
    return () => take(ask()).catch(error => console.warn(`at pages/mime: ${name}`, error.code))
  }

  async function askPoints() {
    // Right after a sign-in the user's community is still to come.
    if (!store.curSelectedCommunity.communityId) await store.ensureAccount()
    const { communityId } = store.curSelectedCommunity
    return communityId ? (await getUserIntegral({ communityId }))?.totalIntegral : own.value.points
  }

  const loads = [
    counter('获取余额失败', queryUserBalance, data => (own.value.balance = Number(data?.balance ?? 0).toFixed(2))),
    counter('获取积分失败', askPoints, points => (own.value.points = points ?? 0)),
    counter('获取优惠券数量失败', getMyCouponAvailableCount, count => (own.value.coupons = Number(count) || 0)),
    counter('获取可用卡券数量失败', getMyCardAvailableCount, count => (own.value.cards = Number(count) || 0)),
  ]

  let known = userChanges.made
  function loadAll() {
    // Who has just paid or recharged would read what they had before.
    if (userChanges.made > known) own.value.balance = undefined
    known = userChanges.made
    if (store.token) loads.forEach(load => void load())
    else own.value = {}
  }

  return { counters, loadAll }
}

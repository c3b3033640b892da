/*
 * Supplies the four numbers of the account page: balance, points, coupons and cards. `loadAll`
 * starts four independent loads, each of which writes its own field of `loaded`, so one failure
 * doesn't hold up the others. Failed loads wait in `failedLoads` until the network returns.
 * Without a token, `counters` shows fixed guest values instead.
 */
import { computed, onScopeDispose, ref } from 'vue'
import { getMyCouponAvailableCount } from '@/api/coupon'
import { keepQuiet, type ApiError } from '@/api/failures'
import { getUserIntegral } from '@/api/points'
import { userChanges } from '@/api/userChanges'
import { queryUserBalance } from '@/api/wallet'
import { takeLatest } from '@/composables/takeLatest'
import { getMyCardAvailableCount } from '@/features/account/api/cardCount'
import { network } from '@/platform/network'
import { store } from '@/store'

const guestCounters = { points: 0, cards: 0, coupons: 0, balance: '0.00' }

export function useCounters() {
  const loaded = ref<Partial<typeof guestCounters>>({})
  const counters = computed(() => store.token ? loaded.value : guestCounters)

  const failedLoads = new Set<() => unknown>()
  function createLoad<Answer>(failureText: string, fetchCount: () => Promise<Answer>, show: (answer: Answer) => unknown) {
    const take = takeLatest(show)
    return async function load() {
      try {
        await take(keepQuiet(fetchCount))
        failedLoads.delete(load)
      } catch (error) {
        // The old number stays on the page, and the set holds a load only once however often it
        // fails.
        failedLoads.add(load)
        console.warn(`at pages/mime: ${failureText}`, (error as ApiError).code)
      }
    }
  }

  async function loadPoints() {
    // Right after the user has signed in, the app doesn't know their community yet.
    if (!store.curSelectedCommunity.communityId) await store.ensureAccount()
    const { communityId } = store.curSelectedCommunity
    // Without a community, the number already shown is passed on, so the counter keeps it.
    return communityId ? (await getUserIntegral({ communityId }))?.totalIntegral : loaded.value.points
  }

  // Text such as "3" becomes 3, and a missing count becomes 0. A balance of 12.5 becomes "12.50".
  const loads = [
    createLoad('获取余额失败', queryUserBalance, data => (loaded.value.balance = Number(data?.balance ?? 0).toFixed(2))),
    createLoad('获取积分失败', loadPoints, points => (loaded.value.points = points ?? 0)),
    createLoad('获取优惠券数量失败', getMyCouponAvailableCount, count => (loaded.value.coupons = Number(count) || 0)),
    createLoad('获取可用卡券数量失败', getMyCardAvailableCount, count => (loaded.value.cards = Number(count) || 0)),
  ]

  let changesSeen = userChanges.made
  function loadAll() {
    // The user may have paid, so the old balance may be wrong.
    if (userChanges.made > changesSeen) loaded.value.balance = undefined
    changesSeen = userChanges.made
    // Signed out, the numbers are dropped so that the next user doesn't start with them.
    if (store.token) loads.forEach(load => void load())
    else loaded.value = {}
  }

  onScopeDispose(network.on('return', () => void (store.token && failedLoads.forEach(load => load()))))

  return { counters, loadAll }
}

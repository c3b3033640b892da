import { computed, ref, shallowRef } from 'vue'
import { quietly } from '@/api/request'
import { listAedPoints, type AedPoint } from '@/features/health/api/firstAid'
import { toast } from '@/platform/dialogs'
import { now } from '@/platform/now'
import type { Position } from '@/platform/position'
import { getStorage, setStorage } from '@/platform/storage'
import { loadCommunityFacts } from '@/services/session/houses'
import { store } from '@/store'
import { userKey } from '@/store/userKey'
import { locate } from '@/utils/permission/locationChecker'
import { asList } from '@/utils/shapes'

const toPosition = (place: { longitude?: unknown, latitude?: unknown } = {}): Position | undefined => {
  const [longitude, latitude] = [place.longitude, place.latitude].map(Number)
  return longitude && latitude ? { longitude, latitude } : undefined
}

const aMinute = 60_000

/** Returns the position of the user's community. If the app doesn't have it yet, it is loaded. */
const findHome = async () => toPosition(store.currentCommunity) ?? toPosition(await quietly(loadCommunityFacts))

/**
 * The defibrillators, the nearest first. In an emergency the user must see devices at once: at first those from the last visit, then
 * those near home, and those near the phone as soon as its position is known.
 */
export function useAedPoints() {
  const key = userKey('aed_points')
  const points = shallowRef(asList<AedPoint>(getStorage(key)))
  const near = ref<'last' | 'home' | 'phone'>('last')
  const position = ref<'sought' | 'found' | 'missing'>('sought')
  /** Whether the distances are measured from the phone's position. If not, none are shown, since a wrong one could cost time. */
  const isMeasured = ref(false)
  let measuredAt = 0
  const hasFailed = ref(false)
  const loading = ref(true)
  let latest = 0

  async function load() {
    const run = ++latest
    loading.value = true
    position.value = 'sought'
    hasFailed.value = false
    // Distances from the last minute are still right, for example if the user comes back from a device's page.
    if (now() - measuredAt > aMinute) isMeasured.value = false

    async function show(from: 'home' | 'phone', place: Position) {
      const found = await (from === 'home' ? quietly(() => listAedPoints(place)) : listAedPoints(place))
      if (run !== latest || (from === 'home' && near.value === 'phone')) return
      points.value = found
      near.value = from
      isMeasured.value = from === 'phone'
      measuredAt = now()
      setStorage(key, found)
    }
    const atHome = near.value === 'phone' ? undefined : findHome().then(home => home && show('home', home)).catch(() => {})
    const here = await locate({ timeout: 6000 })
    if (run !== latest) return
    position.value = here ? 'found' : 'missing'
    if (here) await show('phone', here).catch(() => void (hasFailed.value = run === latest))
    else toast('获取定位失败，请检查定位权限')
    await atHome
    if (run !== latest) return
    if (!here || hasFailed.value) isMeasured.value = false
    loading.value = false
  }

  /** A text for the user, which explains why the devices on the screen may not be the nearest. */
  const note = computed(() => {
    if (!points.value.length || isMeasured.value) return ''
    const shown = near.value === 'home' ? '以下为小区附近的设备' : '以下为上次查看的设备'
    return `${hasFailed.value ? '查找失败' : { sought: '正在定位', found: '正在查找', missing: '未能定位' }[position.value]}，${shown}`
  })

  return {
    points: computed(() => isMeasured.value ? points.value : points.value.map(point => ({ ...point, distance: undefined }))),
    isMeasured, position, hasFailed, loading, note, load,
  }
}

import { computed, ref, shallowRef } from 'vue'
import { hideFailure, quietly, runsQuietly } from '@/api/failures'
import { listAedPoints, type AedPoint } from '@/features/health/api/firstAid'
import { toast } from '@/platform/dialogs'
import { now } from '@/platform/now'
import { toPosition, type Position } from '@/platform/position'
import { getStorage, setStorage } from '@/platform/storage'
import { loadCommunityFacts } from '@/services/session/houses'
import { store } from '@/store'
import { userKey } from '@/store/userKey'
import { distanceBetween, isRough } from '@/utils/distance'
import { locate } from '@/utils/permission/locationChecker'
import { asList } from '@/utils/shapes'

const minuteInMs = 60_000
/** In metres. If the position may be wrong by more than this, another device may be the nearest one. */
const greatestError = 200

const placeOf = ({ longitude, latitude }: { longitude?: unknown, latitude?: unknown } = {}) => toPosition(longitude, latitude)
const findCommunityPosition = async () => placeOf(store.currentCommunity) ?? placeOf(await quietly(loadCommunityFacts))
/** Returns the community's position if the phone may be there, because its own position is rough. */
async function findCommunityAround(found: Position) {
  const community = await findCommunityPosition().catch(() => undefined)
  return community && isRough(found, distanceBetween(found, community) * 1000) ? community : undefined
}

/** Finding the phone's position takes too long in an emergency, so the stored list shows first. */
export function useAedPoints() {
  const key = userKey('aed_points')
  const points = shallowRef(asList<AedPoint>(getStorage(key)))
  /** "last" is the list that the phone stored at an earlier visit. */
  const shownList = ref<'last' | 'community' | 'phone'>('last')
  const position = ref<'sought' | 'found' | 'rough' | 'missing'>('sought')
  const isMeasured = ref(false)
  let measuredAt = 0
  const hasFailed = ref(false)
  const loading = ref(true)
  let latest = 0

  async function load() {
    const hidesFailures = runsQuietly()
    const run = ++latest
    loading.value = true
    position.value = 'sought'
    hasFailed.value = false
    // After a minute the distances may be wrong, because the user may have moved.
    if (now() - measuredAt > minuteInMs) isMeasured.value = false

    function show(found: AedPoint[], from: 'community' | 'phone') {
      if (run !== latest) return
      points.value = found
      shownList.value = from
      isMeasured.value = from === 'phone' && position.value === 'found'
      measuredAt = now()
      setStorage(key, found)
    }
    const communityList = shownList.value === 'phone'
      ? undefined
      : findCommunityPosition().then(place => place && quietly(() => listAedPoints(place))).catch(() => undefined)
    void communityList?.then(found => found && shownList.value !== 'phone' && show(found, 'community'))

    const phonePosition = await locate({ timeout: 6000, greatestError })
    if (run !== latest) return
    const isInexact = phonePosition && isRough(phonePosition, greatestError)
    position.value = isInexact ? 'rough' : phonePosition ? 'found' : 'missing'
    // The list still shows the distances from an exact position, which was found less than a minute ago.
    if (isInexact && isMeasured.value) return void (loading.value = false)
    try {
      const community = isInexact && await findCommunityAround(phonePosition)
      if (community) show(await communityList ?? await quietly(() => listAedPoints(community)), 'community')
      else if (phonePosition) show(await listAedPoints(phonePosition), 'phone')
      else if (!hidesFailures) toast('获取定位失败，请检查定位权限')
    } catch (error) {
      if (hidesFailures) hideFailure(error)
      hasFailed.value = run === latest
    }
    await communityList
    if (run !== latest) return
    if (!phonePosition || hasFailed.value) isMeasured.value = false
    loading.value = false
  }

  const note = computed(() => {
    if (!points.value.length || isMeasured.value) return ''
    const shown = {
      last: '以下为上次查看的设备',
      community: '以下为小区附近的设备',
      phone: position.value === 'rough' ? '以下设备可能不是最近的' : '以下为上次查看的设备',
    }[shownList.value]
    const state = { sought: '正在定位', found: '正在查找', rough: '定位不够精确', missing: '未能定位' }[position.value]
    return `${hasFailed.value ? '查找失败' : state}，${shown}`
  })

  return {
    points: computed(() => isMeasured.value ? points.value : points.value.map(point => ({ ...point, distance: undefined }))),
    isMeasured, position, hasFailed, loading, note, load,
  }
}

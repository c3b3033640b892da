/*
 * Finds the community nearest to the user's position and makes it the current one, but asks first
 * if the user already has another. A run goes from the account to the position, then to the
 * server's list and the store, and it stops if the user changes while the position or the list is
 * being fetched. Without a usable position, a user who has no community is offered the choice by
 * hand.
 */
import { getCommunitiesByLatLng } from '@/api/house'
import { createUserCheck } from '@/api/token'
import dayjs from '@/platform/dayjs'
import { toast } from '@/platform/dialogs'
import { queueModal, homePath, push } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { host } from '@/platform/system'
import { store } from '@/store'
import { greatestError, isRough } from '@/utils/distance'
import { checkLocationService } from '@/utils/permission/locationChecker'
import { findUserPosition } from '@/utils/permissionUtil'

const askedOnKey = 'community_switch_prompt'

let running = false
let givenUp = false

async function giveUp(reason: string) {
  // Set before anything is awaited, since callers don't wait for this function: `running` is soon
  // false again, and then only this flag keeps a second question away. It also stays set for users
  // who have a community.
  givenUp = true
  if (store.currentCommunity.communityId) return
  const text = `${reason}，无法自动匹配附近小区，是否手动选择？`
  const answer = await queueModal(modal => modal({ title: '定位提示', text, confirmText: '手动选择' }), homePath)
  // The question disappeared before the user answered it, so the app may ask again.
  if (!answer) givenUp = false
  else if (answer.confirm) void push('/pagesSub/house/house-select/houseSelectPage')
}

async function findPosition() {
  const search = { page: homePath, withoutTap: true, greatestError }
  if (!await checkLocationService(search)) return void giveUp('定位服务未开启')
  const found = await findUserPosition({
    title: '定位权限申请', content: '为了帮您选择最近的小区，我们需要获取您的定位权限', ...search,
  })
  if (found) return found
  if (host !== 'app') toast('获取定位失败，请检查定位权限')
  void giveUp('无法获取定位权限')
}

const today = () => dayjs().format('YYYY-MM-DD')
/** After this call, the app doesn't offer a nearer community again on the same day. */
export const keepCommunityToday = () => setStorage(askedOnKey, today())

async function wantsToSwitch(name: string) {
  if (getStorage(askedOnKey) === today()) return false
  const question = { title: '提示', text: `当前位置离 ${name} 更近，是否切换到 ${name}？` }
  const answer = await queueModal(modal => modal(question), homePath)
  // Yes and no both count for today, but a question that disappeared doesn't, so it may come
  // again.
  if (answer) keepCommunityToday()
  return answer?.confirm
}

async function match() {
  const isSameUser = createUserCheck()
  await store.ensureAccount()
  const found = await findPosition()
  if (!found || !isSameUser()) return
  // For users who have a community, the app tries again when the home page shows.
  if (isRough(found)) return void (store.currentCommunity.communityId || giveUp('定位不够精确'))
  const [nearest] = await getCommunitiesByLatLng({
    addressLongitude: found.longitude, addressLatitude: found.latitude, communityName: '',
  }) ?? []
  if (!nearest || !isSameUser()) return
  const { communityId } = store.currentCommunity
  if (communityId === nearest.id) return
  // Without a community there's nothing to switch from, so the nearest is taken without a
  // question.
  if (!communityId || await wantsToSwitch(nearest.communityName)) store.SET_currentCommunity(nearest)
}

export async function matchNearestCommunity() {
  if (!store.token || givenUp || running) return
  running = true
  try {
    await match()
  } catch (error) {
    console.error('查询附近小区失败', error)
  } finally {
    running = false
  }
}

/** Finds the community near the phone: it becomes the user's, or is offered if they have another. */
import { getCommunitiesByLatLng } from '@/api/house'
import { createUserCheck } from '@/api/token'
import dayjs from '@/platform/dayjs'
import { askInTurn, homePath, push } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { checkLocationService } from '@/utils/permission/locationChecker'
import { findUserPosition } from '@/utils/permissionUtil'

const askedOnKey = 'community_switch_prompt'

let running = false
/** Set when there is no position. The user isn't asked again until the next start. */
let givenUp = false

/** Asks on the home only, since that shows the community. */
async function offerManualChoice(text: string) {
  const answer = await askInTurn(modal => modal({ title: '定位提示', text, confirmText: '手动选择' }), homePath)
  // The home was closed before the question showed. The next home tries again.
  if (!answer) givenUp = false
  else if (answer.confirm) void push('/pagesSub/house/house-select/houseSelectPage')
}

async function findPosition() {
  if (!await checkLocationService(homePath)) {
    givenUp = true
    if (!store.currentCommunity.communityId) void offerManualChoice('定位服务未开启，无法自动匹配附近小区，是否手动选择？')
    return
  }
  const found = await findUserPosition({
    title: '定位权限申请', content: '为了帮您选择最近的小区，我们需要获取您的定位权限', page: homePath,
  })
  if (found) return found
  givenUp = true
  void offerManualChoice('无法获取定位权限，无法自动匹配附近小区，是否手动选择？')
}

const today = () => dayjs().format('YYYY-MM-DD')
/** After the user has answered or chosen a community, they aren't asked again on that day. */
export const keepCommunityToday = () => setStorage(askedOnKey, today())

async function wantsToSwitch(name: string) {
  if (getStorage(askedOnKey) === today()) return false
  const question = { title: '提示', text: `当前位置离 ${name} 更近，是否切换到 ${name}？` }
  const answer = await askInTurn(modal => modal(question), homePath)
  if (answer) keepCommunityToday()
  return answer?.confirm
}

async function match() {
  const isSameUser = createUserCheck()
  // Right after a start or a sign-in, the user's community is still loading.
  await store.ensureAccount()
  const found = await findPosition()
  if (!found) return
  const [nearest] = await getCommunitiesByLatLng({
    addressLongitude: found.longitude, addressLatitude: found.latitude, communityName: '',
  }) ?? []
  // If the user has signed out meanwhile, the next one mustn't get this community.
  if (!nearest || !isSameUser()) return
  const { communityId } = store.currentCommunity
  if (communityId === nearest.id) return
  if (!communityId || await wantsToSwitch(nearest.communityName)) store.SET_currentCommunity(nearest)
}

/** Only for a signed-in user. A second call while it runs does nothing. */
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

/*
 * Signs the user in and out and loads their account, houses and menus from the server into the
 * context. `StartLogin` and `RenewLogin` set the token and go through `loadSession` to
 * `loadAccount`, which loads the user and the menus side by side. `loading` holds the running load
 * of the user, and `loadedToken` tells for which token it succeeded. The token or the community
 * can change during a call, so loaders such as `GetMenuList` create their checks before it and
 * test them before they change the context.
 */
import { ref, shallowRef } from 'vue'
import * as accountApi from '@/api/account'
import { dictUtil } from '@/api/dictUtil'
import { ApiError, failureKinds, isUnanswered, quietly, showFailure } from '@/api/failures'
import { homePageDefaultConfig, queryHomePageConfig } from '@/api/homePage'
import { getJoinedNeighborhoods, getMyHouseList, type UserHouseInfo } from '@/api/house'
import { getMyAppMenuList, queryServiceMenuList, type ServiceMenu } from '@/api/service'
import { approvalStates } from '@/api/states'
import { createUserCheck, forThisUser, renewToken } from '@/api/token'
import { appEvents } from '@/platform/appEvents'
import { loadNewPictures } from '@/platform/firstPictures'
import { removeStorage, storageKeys } from '@/platform/storage'
import { clearLocalSession, getLocalCurrentCommunity } from '@/store/localSession'
import type { Context } from './context'

/**
 * `SET_HOUSE` looks for exactly `true`, so `'1'` becomes `true` and any other value `false`.
 */
const withDefaultFlag = (houses: UserHouseInfo[]) =>
  houses.map(house => ({ ...house, isDefault: house.isDefault === '1' || house.isDefault === true }))

/** These functions show a message if a call fails, and reject with an `ApiError`. */
export function createSession(context: Context) {
  const isSignedIn = () => Boolean(context.token.value)
  /** Call this before data loads, so that the app can ignore the data if the user or the community changes meanwhile. */
  function createContextChecks() {
    const { communityId } = context.currentCommunity.value
    const isSameUser = createUserCheck()
    return { isSameUser, isSamePlace: () => isSameUser() && communityId === context.currentCommunity.value.communityId }
  }

  const GetUserInfo = async (): Promise<Partial<accountApi.Account>> => isSignedIn() ? accountApi.getInfo() : {}

  async function showAtHome(menus: ServiceMenu[], isSamePlace: () => boolean) {
    await loadNewPictures(menus, context.lastHome.value.menus)
    // The check comes after the pictures have loaded, because meanwhile a newer answer may have
    // replaced `menuList`. Then these menus are no longer the same object and aren't shown.
    if (isSamePlace() && menus === context.menuList.value) context.SET_homeMenus(menus)
  }

  // A counter, not a flag, because calls can overlap: with two running, the first to end leaves 1,
  // and the menus still count as loading.
  const menuLoads = ref(0)
  const areMenusLoading = () => menuLoads.value > 0

  async function GetMenuList() {
    const { isSamePlace } = createContextChecks()
    const { communityId } = context.currentCommunity.value
    menuLoads.value++
    const menus = await queryServiceMenuList(communityId ? { communityId } : undefined).finally(() => menuLoads.value--)
    if (isSamePlace()) context.SET_menuList(menus)
    // Not awaited, so the caller gets the menus without waiting for their pictures.
    void showAtHome(menus, isSamePlace)
    return menus
  }

  async function GetMyMenuList() {
    const { isSameUser } = createContextChecks()
    const menus = await getMyAppMenuList()
    if (isSameUser()) context.SET_myMenuList(menus)
    return menus
  }

  let housesAsked = 0
  let housesShown = 0
  /** Call this before the houses load, so that an older answer can't replace a newer one. */
  function expectHouses() {
    // If call 2 answers before call 1, `housesShown` is 2, and the late answer of call 1 is
    // ignored because 1 is less than 2.
    const callNumber = ++housesAsked
    return (houses: UserHouseInfo[]) => {
      if (callNumber < housesShown) return
      housesShown = callNumber
      context.SET_HOUSE({ houseInfoList: withDefaultFlag(houses) })
    }
  }

  const loadedToken = ref('')
  const loading = shallowRef<Promise<unknown>>()
  // A new token makes this false until `loadUser` has put the user of that token into the context.
  const isAccountLoaded = () => loadedToken.value === context.token.value
  const isAccountLoading = () => Boolean(loading.value)

  async function ensureAccount() {
    if (isAccountLoaded()) return
    // `RefreshUserInfo` sets `loading` before it first waits, so the next line already finds the
    // promise. If a load is running, the caller joins it. A failure to load the user also rejects
    // here, while a failure of the menus is only logged.
    if (!loading.value) RefreshUserInfo().catch(error => console.warn('获取用户信息失败', error.code))
    await loading.value
  }

  async function loadAccount(loadedAccount?: accountApi.Account) {
    // If an account is passed in, `loadUser` runs to its end without waiting, so the community is
    // already chosen when the menus are requested below.
    const userLoad = loadUser(loadedAccount).finally(() => {
      // A newer load may have taken this place, and its promise must stay.
      if (loading.value === userLoad) loading.value = undefined
    })
    loading.value = userLoad
    // Waits for both parts even if one fails. If both fail, the error of the user's part is
    // thrown.
    const [user, menus] = await Promise.allSettled([userLoad, Promise.all([GetMenuList(), GetMyMenuList()])])
    for (const part of [user, menus]) if (part.status === 'rejected') throw part.reason
  }

  async function loadUser(loadedAccount?: accountApi.Account) {
    const { isSameUser } = createContextChecks()
    const showHouses = expectHouses()
    const account = loadedAccount ?? await GetUserInfo()
    if (!isSameUser()) throw new ApiError({ code: failureKinds.cancelled, msg: '登录状态已变化' })
    dictUtil.getCommonlyUsedDict()
    // Has to be read before `SET_userInfo`, which fills in the id. A refresh finds an id and so
    // leaves the chosen place alone.
    const isNewUser = isSignedIn() && !context.userInfo.value.userId
    context.SET_userInfo(account.user ?? {})
    context.SET_userVehicle(account.userVehicle)
    showHouses(account.houseInfo ?? [])
    if (isNewUser) chooseFirstPlace()
    loadedToken.value = context.token.value
    return account
  }

  // The stored community can be found here because `SET_userInfo` has already stored the user
  // whose id is part of its key.
  function chooseFirstPlace() {
    const [house] = context.houseList.value
    if (house) context.SET_currentHouse(house)
    else context.currentCommunity.value = getLocalCurrentCommunity()
  }

  async function StartLogin(token: string, account?: accountApi.Account) {
    console.info('开始登录>>>')
    // Removes the data of the previous user.
    context.LOGOUT()
    context.SET_token(token)
    // Not awaited before the event, so listeners hear of the new user while the data may still be
    // loading.
    const loaded = loadSession(account)
    appEvents.emit('userChanged')
    return loaded
  }

  // Without a `LOGOUT`, the house and community of the returning user stay chosen.
  function RenewLogin(token: string, account: accountApi.Account) {
    renewToken(token)
    const loaded = loadSession(account)
    appEvents.emit('userReturned')
    return loaded
  }

  async function loadSession(account?: accountApi.Account) {
    loadedToken.value = ''
    const all = loadAccount(account)
    // `loadAccount` has set `loading` by now. This waits for the user alone, so a missing
    // community is reported without waiting for the menus.
    const communityCheck = loading.value!.then(() => void (context.communityId.value || appEvents.emit('communityMissing')))
    const [loaded] = await Promise.all([all, communityCheck])
    return loaded
  }

  async function RefreshUserInfo() {
    const loaded = await loadAccount()
    return isSignedIn() ? loaded : {}
  }

  async function GetUserHouseInfo() {
    const { isSameUser } = createContextChecks()
    const showHouses = expectHouses()
    const houses = await getMyHouseList({ approvalStatus: [approvalStates.approved, approvalStates.pending].join() })
    if (isSameUser()) showHouses(houses)
    return houses
  }

  async function LogOut() {
    // Keeps the token for the server call, because `LOGOUT` empties it. The phone doesn't wait for
    // the server's answer.
    const { value: token } = context.token
    if (token) {
      accountApi.logout(token).catch((error: ApiError) => {
        console.warn('退出登录失败', error.code)
        // If someone has signed in again meanwhile, a message about the old sign-out would only
        // confuse them.
        if (isUnanswered(error) && !isSignedIn()) showFailure(error)
      })
    }
    storageKeys().filter(key => key.startsWith('paymentPasswordReminderShown:')).forEach(removeStorage)
    clearLocalSession()
    context.LOGOUT()
    await Promise.all(appEvents.emit('userChanged'))
  }

  /** The server refuses the session of a deleted account. */
  const isAccountDeleted = () => quietly(accountApi.getInfo).then(() => false, ({ code }: ApiError) => code === 401)
  // Set after a deletion that got no answer. It holds the check for the user who asked, so that a
  // later user's try isn't mistaken for a repeat.
  let isUserOfLostCall: (() => boolean) | undefined

  /** An earlier try may have deleted the account although its answer got lost. */
  async function Deregister(smsCode: string) {
    const isSameUser = createUserCheck()
    const deregister = forThisUser(accountApi.deregister)
    try {
      // If this user's earlier call got lost and the server now answers 401, the account is
      // already gone and the call is skipped.
      if (!isUserOfLostCall?.() || !await isAccountDeleted()) {
        await deregister({ phonenumber: context.userInfo.value.phonenumber ?? '', smsCode })
      }
    } catch (error) {
      isUserOfLostCall = isUnanswered(error) ? isSameUser : undefined
      // An unanswered call still counts as done if the server refuses the session and the user is
      // the same. Any other failure goes to the caller, and the phone keeps the data.
      if (!isUserOfLostCall?.() || !await isAccountDeleted() || !isSameUser()) throw error
    }
    // Must come before `LogOut`, which empties the user whose data is to be removed.
    context.FORGET_USER()
    await LogOut()
  }

  async function getMyNeighborHood() {
    if (!isSignedIn()) return
    const reply = await getJoinedNeighborhoods()
    const { rows } = reply
    context.SET_MY_NEIGHBORHOOD_LIST(rows)
    // `SET_NEIGHBORHOOD` reads the `id`, so the neighborhood's own id is put there. An empty list
    // leaves the current neighborhood as it is.
    if (rows.length) context.SET_NEIGHBORHOOD({ ...rows[0], id: rows[0].neighborhoodId })
    return reply
  }

  let homesAsked = 0
  async function getHomePageConfig() {
    // Counted even without a sign-in, so that an older call that is still running can't replace
    // the default configuration.
    const asked = ++homesAsked
    if (!isSignedIn()) return void context.SET_HOME_PAGE_CONFIG(homePageDefaultConfig)
    const { isSamePlace } = createContextChecks()
    const reply = await queryHomePageConfig(context.communityId.value)
    // An answer without a theme is replaced by the default configuration as a whole.
    const config = reply.data?.bizAppHomePageThemeVo ? reply.data : homePageDefaultConfig
    await loadNewPictures(config, context.lastHome.value.config)
    if (isSamePlace() && asked === homesAsked) context.SET_HOME_PAGE_CONFIG(config)
    return reply
  }

  return {
    StartLogin, RenewLogin, GetUserInfo, RefreshUserInfo, GetUserHouseInfo, GetMenuList, GetMyMenuList,
    LogOut, Deregister, getMyNeighborHood, getHomePageConfig, isAccountLoaded, isAccountLoading, areMenusLoading,
    ensureAccount,
  }
}

import { ref, shallowRef } from 'vue'
import * as accountApi from '@/api/account'
import { dictUtil } from '@/api/dictUtil'
import { queryHomePageConfig } from '@/api/homePage'
import { getJoinedNeighborhoods, getMyHouseList, type UserHouseInfo } from '@/api/house'
import { forThisUser, isUnanswered, quietly, type ApiError } from '@/api/request'
import { getMyAppMenuList, queryServiceMenuList, type ServiceMenu } from '@/api/service'
import { createUserCheck, renewToken } from '@/api/token'
import { appEvents } from '@/platform/appEvents'
import { loadNewPictures } from '@/platform/firstPictures'
import { removeStorage, storageKeys } from '@/platform/storage'
import { clearLocalSession, getLocalCurrentCommunity } from '@/store/localSession'
import { appConstants } from '@/utils/appConstants'
import type { Context } from './context'

const { homePageDefaultConfig } = appConstants

const withDefaultFlag = (houses: UserHouseInfo[]) =>
  houses.map(house => ({ ...house, isDefault: house.isDefault === '1' || house.isDefault === true }))

/** What the session does over the network. Each call rejects with the `ApiError` that the user has already been told. */
export function createSession(context: Context) {
  const isSignedIn = () => Boolean(context.token.value)
  /** What was loaded for a session that has ended meanwhile, or for a community that the user has left, isn't shown. */
  function rememberNow() {
    const { communityId } = context.currentCommunity.value
    const isSameUser = createUserCheck()
    return { isSameUser, isSamePlace: () => isSameUser() && communityId === context.currentCommunity.value.communityId }
  }

  const GetUserInfo = async (): Promise<Partial<accountApi.Account>> => isSignedIn() ? accountApi.getInfo() : {}

  async function showAtHome(menus: ServiceMenu[], isSamePlace: () => boolean) {
    await loadNewPictures(menus, context.lastHome.value.menus)
    if (isSamePlace() && menus === context.menuList.value) context.SET_homeMenus(menus)
  }

  const menuLoads = ref(0)
  const areMenusLoading = () => menuLoads.value > 0

  async function GetMenuList() {
    const { isSamePlace } = rememberNow()
    const { communityId } = context.currentCommunity.value
    menuLoads.value++
    const menus = await queryServiceMenuList(communityId ? { communityId } : undefined).finally(() => menuLoads.value--)
    if (isSamePlace()) context.SET_menuList(menus)
    void showAtHome(menus, isSamePlace)
    return menus
  }

  async function GetMyMenuList() {
    const { isSameUser } = rememberNow()
    const menus = await getMyAppMenuList()
    if (isSameUser()) context.SET_myMenuList(menus)
    return menus
  }

  let housesAsked = 0
  let housesShown = 0
  /** Answers what shows them, unless somebody has asked later and knows more: a house that was given up would come back. */
  function askForHouses() {
    const own = ++housesAsked
    return (houses: UserHouseInfo[]) => {
      if (own < housesShown) return
      housesShown = own
      context.SET_HOUSE({ houseInfoList: withDefaultFlag(houses) })
    }
  }

  /** The session whose user and houses are here; they aren't all kept on the phone. */
  const loadedToken = ref('')
  const loading = shallowRef<Promise<unknown>>()
  const isAccountLoaded = () => loadedToken.value === context.token.value
  const isAccountLoading = () => Boolean(loading.value)

  /** Waits for the signed-in user's data, or asks for them when nobody does. */
  async function ensureAccount() {
    if (isAccountLoaded()) return
    if (!loading.value) RefreshUserInfo().catch(error => console.warn('获取用户信息失败', error.code))
    await loading.value
  }

  /** Loads the user and the menus. Those are no part of who somebody is: whether and when they come, the user counts at once. */
  async function loadAccount(known?: accountApi.Account) {
    const run = loadUser(known).finally(() => {
      if (loading.value === run) loading.value = undefined
    })
    loading.value = run
    const [user, menus] = await Promise.allSettled([run, Promise.all([GetMenuList(), GetMyMenuList()])])
    for (const part of [user, menus]) if (part.status === 'rejected') throw part.reason
  }

  /** A session that has ended or changed meanwhile keeps its own. */
  async function loadUser(known?: accountApi.Account) {
    const { isSameUser } = rememberNow()
    const showHouses = askForHouses()
    const account = known ?? await GetUserInfo()
    if (!isSameUser()) throw { code: 'REQUEST_ABORT', msg: '登录状态已变化' }
    dictUtil.getCommonlyUsedDict()
    const isNewUser = isSignedIn() && !context.userInfo.value.userId
    context.SET_userInfo(account.user ?? {})
    context.SET_userVehicle(account.userVehicle)
    showHouses(account.houseInfo ?? [])
    if (isNewUser) chooseFirstPlace()
    loadedToken.value = context.token.value
    return account
  }

  /** Who has just signed in acts for their first house; without one they find the community that they chose last. */
  function chooseFirstPlace() {
    const [house] = context.houseList.value
    if (house) context.SET_currentHouse(house)
    else context.currentCommunity.value = getLocalCurrentCommunity()
  }

  /** The token counts at once; the user, unless they are known by their `account`, houses and menus follow. */
  async function StartLogin(token: string, account?: accountApi.Account) {
    console.info('开始登录>>>')
    // Nobody acts with the data of the user before.
    context.LOGOUT()
    context.SET_token(token)
    const loaded = loadSession(account)
    appEvents.emit('userChanged')
    return loaded
  }

  /** The user goes on with another session, and with all that they had chosen. */
  function RenewLogin(token: string, account: accountApi.Account) {
    renewToken(token)
    const loaded = loadSession(account)
    appEvents.emit('userReturned')
    return loaded
  }

  async function loadSession(account?: accountApi.Account) {
    loadedToken.value = ''
    const all = loadAccount(account)
    const known = loading.value!.then(() => void (context.communityId.value || appEvents.emit('communityMissing')))
    const [loaded] = await Promise.all([all, known])
    return loaded
  }

  async function RefreshUserInfo() {
    const loaded = await loadAccount()
    return isSignedIn() ? loaded : {}
  }

  async function GetUserHouseInfo() {
    const { isSameUser } = rememberNow()
    const showHouses = askForHouses()
    const houses = await getMyHouseList({ approvalStatus: '1,0' })
    if (isSameUser()) showHouses(houses)
    return houses
  }

  /** The phone forgets the user at once, whatever the server says, and whenever. */
  async function LogOut() {
    const { value: token } = context.token
    if (token) accountApi.logout(token).catch(error => console.warn('退出登录失败', error.code))
    storageKeys().filter(key => key.startsWith('paymentPasswordReminderShown:')).forEach(removeStorage)
    clearLocalSession()
    context.LOGOUT()
    await Promise.all(appEvents.emit('userChanged'))
  }

  /** An account takes its sessions along. */
  const isGone = () => quietly(accountApi.getInfo).then(() => false, ({ code }: ApiError) => code === 401)
  /** Nobody has heard whether an account has ended; tells whether it is still its user who is there. */
  let unsureEnd: (() => boolean) | undefined

  /**
   * Ends the account itself. From then on the phone knows nothing of its user, whatever happens next, and also when nobody
   * heard the service say so.
   */
  async function Deregister(smsCode: string) {
    const isSameUser = createUserCheck()
    const deregister = forThisUser(accountApi.deregister)
    try {
      if (!unsureEnd?.() || !await isGone()) await deregister({ phonenumber: context.userInfo.value.phonenumber ?? '', smsCode })
    } catch (error) {
      unsureEnd = isUnanswered(error) ? isSameUser : undefined
      if (!unsureEnd?.() || !await isGone() || !isSameUser()) throw error
    }
    context.FORGET_USER()
    await LogOut()
  }

  async function getMyNeighborHood() {
    if (!isSignedIn()) return
    const reply = await getJoinedNeighborhoods()
    const { rows } = reply
    context.SET_MY_NEIGHBORHOOD_LIST(rows)
    if (rows.length) context.SET_NEIGHBORHOOD({ ...rows[0], id: rows[0].neighborhoodId })
    return reply
  }

  let homesAsked = 0
  /** Of several questions the latest one's answer counts, whatever their order. */
  async function getHomePageConfig() {
    const asked = ++homesAsked
    if (!isSignedIn()) return void context.SET_HOME_PAGE_CONFIG(homePageDefaultConfig)
    const { isSamePlace } = rememberNow()
    const reply = await queryHomePageConfig(context.communityId.value)
    // A community without a home of its own has the built-in one, not that of the community before.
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

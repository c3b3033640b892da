/*
 * Holds the reactive data about the user, their houses and their community, and writes the parts
 * that must survive a restart to the phone. The initial values come from `localSession`, and the
 * setters replace whole values, because a `shallowRef` doesn't notice a change inside its value.
 * House and community influence each other: a new list of houses can change the current house,
 * which changes the community, and choosing a community can change the house. `storeHouse` and
 * `storeCommunity` are where both are written to memory and phone.
 */
import { computed, ref, shallowRef } from 'vue'
import type { UserInfo, Vehicle } from '@/api/account'
import type { HomeModule } from '@/api/homePage'
import type { Community, JoinedNeighborhood, UserHouseInfo } from '@/api/house'
import type { ServiceMenu } from '@/api/service'
import { approvalStates } from '@/api/states'
import { setToken, token } from '@/api/token'
import { appEvents } from '@/platform/appEvents'
import { getStorage, setStorage } from '@/platform/storage'
import * as local from '@/store/localSession'
import { appConstants } from '@/utils/appConstants'
import { asList, asRecord } from '@/utils/shapes'
import { createHome } from './home'

export interface Neighborhood {
  id: string
  neighborhoodId: string
  neighborhoodName: string
  communityName: string
  areaCode: string
}

type CurrentCommunity = Partial<Community> & Partial<UserHouseInfo>

const communityFacts = ['communityName', 'areaCode', 'emergencyPhone', 'isTemporaryParking'] as const
export type CommunityFact = typeof communityFacts[number]
/**
 * Leaves out empty facts, so that spreading the result over another record can't erase what is
 * known there. A record with the `communityName` `A` and an empty `areaCode` gives just the name.
 */
export const factsOf = (record: CurrentCommunity) =>
  Object.fromEntries(communityFacts.flatMap(fact => record[fact] ? [[fact, record[fact]]] : [])) as Pick<CurrentCommunity, CommunityFact>
/**
 * An empty text, zero or `false` counts as missing, as in `factsOf`.
 */
export const hasAllFacts = (record: CurrentCommunity) => communityFacts.every(fact => record[fact])

const { storage } = appConstants

/**
 * The `default` flag tells these entries from the user's own ones, and `saveCommonlyUsedList`
 * drops entries that have it.
 */
const toDefaultEntry = (module: HomeModule) => ({
  ...module,
  default: true,
  iconUrl: module.moduleIconUrl,
  menuName: module.moduleName,
  menuRoute: module.routeAddress,
}) as HomeModule & ServiceMenu

export function createContext() {
  const userInfo = shallowRef(local.getLocalUserInfo())
  const houseList = shallowRef<UserHouseInfo[]>([])
  const formerHouses = shallowRef<UserHouseInfo[]>([])
  const currentHouse = shallowRef<Partial<UserHouseInfo>>(local.getLocalCurrentHouse())
  const currentCommunity = shallowRef<CurrentCommunity>(local.getLocalCurrentCommunity())
  const userVehicle = shallowRef<Vehicle[]>([])
  const menuList = shallowRef<ServiceMenu[]>([])
  const myMenuList = shallowRef<ServiceMenu[]>([])
  const neighborhood = shallowRef(asRecord<Neighborhood>(getStorage(storage.neighborhood)))
  const myNeighborhoodList = shallowRef<JoinedNeighborhood[]>([])
  const searchHistoryList = shallowRef(asList<ServiceMenu>(local.getStorageData('searchHistoryList')))
  const isOldMode = ref(Boolean(local.getStorageData('isOldMode')))
  // Contains the entries of other users and communities too. `commonlyUsedList` picks the current
  // ones by their `owner`.
  const ownEntries = shallowRef(local.getLocalOwnEntries())

  const communityId = computed(() => currentCommunity.value.id ?? '')
  const communityName = computed(() => currentCommunity.value.communityName ?? '')
  // There is one item per house, so two houses in the same community give two equal items.
  const communityList = computed(() => houseList.value.map(({ communityId, communityName }) =>
    ({ id: communityId, name: communityName, communityId, communityName })))

  // The watcher in `createHome` runs at once, so the last home of the stored user and community is
  // there from the start.
  const home = createHome(userInfo, communityId)

  const owner = computed(() => `${userInfo.value.userId ?? ''}:${communityId.value}`)
  // An own entry takes the current fields of the menu with the same id, so a renamed menu appears
  // under its new name. An entry whose menu isn't in `homeMenus` keeps its stored fields.
  const commonlyUsedList = computed<ServiceMenu[]>(() => {
    const latestMenus = new Map(home.homeMenus.value.map(menu => [menu.id, menu]))
    return [
      ...home.homePageConfig.value.commonModuleList.map(toDefaultEntry),
      ...ownEntries.value.filter(entry => entry.owner === owner.value).map(entry => ({ ...entry, ...latestMenus.get(entry.id) })),
    ]
  })

  const communityOfHouse = () => currentHouse.value.communityId ? { ...currentHouse.value } : undefined
  // Fills in a missing `communityId` from `id`, because users of the result rely on `communityId`.
  const chosenCommunity = () => {
    const community = currentCommunity.value
    return community.id ? { ...community, communityId: community.communityId || community.id } : undefined
  }
  const noCommunity: CurrentCommunity = { id: '', communityId: '' }
  /**
   * The community of the current house, or the chosen community if there is no house. Use its `communityId`, because its `id` may be the id
   * of the house.
   */
  const curCommunityDef = computed<CurrentCommunity>(() => communityOfHouse() ?? chosenCommunity() ?? noCommunity)
  /** The community that the user has chosen, or the community of the current house if they haven't chosen any. */
  const curSelectedCommunity = computed<CurrentCommunity>(() => chosenCommunity() ?? communityOfHouse() ?? noCommunity)

  function SET_userInfo(value: Partial<UserInfo>) {
    userInfo.value = value
    local.setLocalUserInfo(value)
  }

  function SET_userVehicle(value?: Vehicle[]) {
    userVehicle.value = value ?? []
  }

  /** The phone stores the latest choice. If that was made in another browser tab, an update in this tab doesn't replace it. */
  function storeHouse(house: Partial<UserHouseInfo>, isUpdate = false) {
    // A house that has only a `houseId` gets it as its `id` too. An empty record passes unchanged
    // and so clears the current house.
    currentHouse.value = house.houseId && !house.id ? { ...house, id: house.houseId } : house
    if (!isUpdate || house.houseId === local.getLocalCurrentHouse().houseId) local.setLocalCurrentHouse(currentHouse.value)
  }

  /** If the current house isn't in the list any more, another house and its community become the current ones. */
  function SET_HOUSE({ houseInfoList = [] }: { houseInfoList?: UserHouseInfo[] }) {
    const withStatus = (status: string) =>
      houseInfoList.filter(house => house.approvalStatus === status && house.isUnbind !== '1')
    // Approved houses come before pending ones, so `houses[0]` is pending only if none is
    // approved.
    const houses = [...withStatus(approvalStates.approved), ...withStatus(approvalStates.pending)]
    const previous = currentHouse.value
    const { houseId } = previous
    // The current house wins if it is still listed, then the default one, then the first. If house
    // 5 was current and the list has 7 and the default 8, house 8 is taken. The flag must be
    // exactly `true`, which `withDefaultFlag` in the session module ensures.
    const house = houses.find(house => house.houseId === houseId) ?? houses.find(house => house.isDefault === true) ?? houses[0]
    houseList.value = houses
    const former = houseInfoList.filter(house => house.approvalStatus === approvalStates.approved && house.isUnbind === '1')
    // Only some of the server's answers contain former houses.
    if (former.length) formerHouses.value = former
    // Another house brings its community along. The same house only gets fresh data, so a
    // community that the user chose elsewhere isn't replaced by that of the house.
    if (house && house.houseId !== houseId) SET_currentHouse(house)
    else {
      storeHouse(house ?? {}, Boolean(house))
      updateCommunity()
    }
    // `LOGOUT` calls this function without a user.
    if (userInfo.value.userId && houseId && house?.houseId !== houseId) appEvents.emit('houseLost', previous)
  }

  function updateCommunity() {
    // `LOGOUT` empties the community before it calls `SET_HOUSE`, so that call ends here.
    if (!communityId.value) return
    if (communityId.value !== currentHouse.value.communityId) chooseHouseIn(communityId.value)
    // This compares again instead of using an `else`, because `chooseHouseIn` may just have made a
    // house in this community the current one.
    if (communityId.value === currentHouse.value.communityId) RENEW_COMMUNITY(currentHouse.value)
  }

  // Takes over only the facts that the record has. The id and the other fields stay, and as an
  // update it doesn't replace a choice made in another tab.
  function RENEW_COMMUNITY(record: CurrentCommunity) {
    storeCommunity({ ...currentCommunity.value, ...factsOf(record) }, true)
  }

  function storeCommunity(community: CurrentCommunity, isUpdate = false) {
    // A fact that the new record lacks is kept if the community is the same: with an
    // `emergencyPhone` known for community 101, a record of 101 without that field doesn't lose
    // it. This must be worked out before the assignment below, which changes `communityId` too.
    const knownFacts = community.id === communityId.value ? factsOf(currentCommunity.value) : {}
    currentCommunity.value = { ...knownFacts, ...community }
    if (!isUpdate || community.id === local.getLocalCurrentCommunity().id) local.setLocalCurrentCommunity(currentCommunity.value)
  }

  /** If the user has an approved house in this community, that house becomes the current one. */
  function chooseHouseIn(id?: string) {
    // The current house is tried first, so it stays if it is approved and in this community. A
    // missing id matches nothing.
    const house = [currentHouse.value, ...houseList.value].find(({ communityId, approvalStatus }) =>
      communityId && communityId === id && approvalStatus === approvalStates.approved)
    if (house) storeHouse(house)
  }

  // If the user has no approved house there, the current house stays, so house and community can
  // then differ.
  function SET_currentCommunity(community: Partial<Community>) {
    chooseHouseIn(community.id)
    storeCommunity({ ...community, communityId: community.id })
  }

  // In the community record the `id` is that of the community, while in `currentHouse` it is that
  // of the house.
  function SET_currentHouse(house: Partial<UserHouseInfo>) {
    storeHouse({ ...house })
    storeCommunity({ ...house, id: house.communityId })
  }

  function SET_menuList(value: ServiceMenu[]) {
    menuList.value = value
  }

  function SET_myMenuList(value: ServiceMenu[]) {
    myMenuList.value = value
  }

  // Pass the whole list for the current user and community, because it replaces their earlier
  // entries. Entries of other owners stay.
  function saveCommonlyUsedList(value: ServiceMenu[]) {
    ownEntries.value = [
      ...ownEntries.value.filter(entry => entry.owner !== owner.value),
      ...value.filter(entry => !entry.default).map(entry => ({ ...entry, owner: owner.value })),
    ]
    local.setLocalOwnEntries(ownEntries.value)
  }

  function SET_SEARCH_HISTORY_LIST(value: ServiceMenu[]) {
    searchHistoryList.value = value
    local.setStorageData('searchHistoryList', value)
  }

  // Both ids are taken from `joined.id`, so a caller whose record has a separate `neighborhoodId`
  // must put that into `id` first. Without an argument the neighborhood is cleared.
  function SET_NEIGHBORHOOD(joined?: Partial<JoinedNeighborhood>) {
    neighborhood.value = joined
      ? {
          id: joined.id,
          neighborhoodId: joined.id,
          neighborhoodName: joined.communityName,
          communityName: joined.communityName,
          areaCode: joined.areaCode,
        }
      : {}
    setStorage(storage.neighborhood, neighborhood.value)
  }

  function SET_MY_NEIGHBORHOOD_LIST(value?: JoinedNeighborhood[]) {
    myNeighborhoodList.value = value ?? []
  }

  function SET_IS_OLD_MODE(value: boolean) {
    isOldMode.value = value
    local.setStorageData('isOldMode', value)
  }

  // Call this before `LOGOUT`, which empties the user that is needed here. The entries are read
  // again because the next `saveCommonlyUsedList` would otherwise write the deleted ones back.
  function FORGET_USER() {
    local.forgetUser(userInfo.value)
    ownEntries.value = local.getLocalOwnEntries()
  }

  /** Clears all data that the next user mustn't see. */
  function LOGOUT() {
    // The token goes first, because `SET_userInfo` stores the hash of the token that is current
    // then.
    setToken('')
    SET_userInfo({})
    SET_userVehicle()
    // Emptied in memory only, so that the phone keeps the choice for this user's next sign-in.
    currentCommunity.value = {}
    SET_HOUSE({})
    // `SET_HOUSE` leaves the former houses alone if its list has none, so they are cleared
    // separately.
    formerHouses.value = []
    menuList.value = []
    home.FORGET_HOME()
    myMenuList.value = []
    SET_SEARCH_HISTORY_LIST([])
    myNeighborhoodList.value = []
    SET_NEIGHBORHOOD()
  }

  return {
    token, userInfo, houseList, formerHouses, currentHouse, currentCommunity, userVehicle, menuList, myMenuList, neighborhood,
    myNeighborhoodList, searchHistoryList, isOldMode, commonlyUsedList, ...home,
    communityId, communityName, communityList, curCommunityDef, curSelectedCommunity,
    SET_token: setToken, SET_userInfo, SET_userVehicle, SET_HOUSE, SET_currentCommunity, RENEW_COMMUNITY, SET_currentHouse,
    SET_menuList, SET_myMenuList, saveCommonlyUsedList, SET_SEARCH_HISTORY_LIST, SET_NEIGHBORHOOD, SET_MY_NEIGHBORHOOD_LIST,
    SET_IS_OLD_MODE, FORGET_USER, LOGOUT,
  }
}

export type Context = ReturnType<typeof createContext>

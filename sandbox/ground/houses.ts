/*
 * Answers the calls that offer communities to choose from: those where the user has a bound house,
 * all of them, or those near a location. The first kinds pass through one grouping by area, and
 * the last gives a flat list sorted by distance. All of them read the world's communities and
 * change nothing.
 */
import type { AreaCommunityGroup, Community } from '../../src/api/house.ts'
import { isBound } from '../features/houses/houseBindings.ts'
import type { Sandbox } from '../http.ts'

/**
 * These keys are whole numbers, so JavaScript lists 330106 before 330108, whatever order they are
 * written in.
 */
const areas: Record<string, string> = { 330108: '滨江区', 330106: '西湖区' }

export function houses({ world, get }: Sandbox) {
  const ofUser = (userId: string) => world.houses.filter(house => house.userId === userId && isBound(house))

  // Areas without a matching community are left out. A community whose `areaCode` isn't in `areas`
  // appears in no group, so a new area has to be added to that table first.
  const byArea = (communities: Community[]): AreaCommunityGroup[] => Object.entries(areas)
    .map(([areaCode, areaName]) =>
      ({ areaCode, areaName, communityInfoList: communities.filter(community => community.areaCode === areaCode) }))
    .filter(({ communityInfoList }) => communityInfoList.length)
  get('/app/userHouseInfo/selectUserCommunityList', ({ user }) => {
    // Several houses in one community repeat its id here, which does no harm, since the ids are
    // only used for the membership test below.
    const ids = ofUser(user.userId).map(house => house.communityId)
    return byArea(world.communities.filter(({ id }) => ids.includes(id)))
  })
  get('/app/userHouseInfo/areaCommunityList', () => byArea(world.communities))
  // The same groups as above, with the list under another field name.
  get('/app/userHouseInfo/areaCommunityNeighborhoodList', () =>
    byArea(world.communities).map(({ communityInfoList, ...area }) => ({ ...area, communityNeighborhoodList: communityInfoList })))

  get('/app/userHouseInfo/selectCommunityListsByLatLng', ({ query }) => {
    // Without coordinates these become NaN, and then no distance is added below. All places
    // compare as equal in that case, and the stable sort keeps their order.
    const [longitude, latitude] = [Number(query.addressLongitude), Number(query.addressLatitude)]
    // At this latitude, a degree of longitude is 96 km long, and a degree of latitude 111 km.
    const kilometres = (place: { longitude: number, latitude: number }) =>
      Math.hypot((place.longitude - longitude) * 96, (place.latitude - latitude) * 111)
    // Distances are in whole metres: a place 0.01 degrees further east is 0.96 km away, so 960.
    // Without `communityName` every community stays in the list.
    return world.communities
      .filter(({ communityName }) => communityName.includes(query.communityName ?? ''))
      .map(place => longitude ? { ...place, distance: Math.round(kilometres(place) * 1000) } : place)
      .toSorted((a, b) => (a.distance ?? 0) - (b.distance ?? 0))
  })
}

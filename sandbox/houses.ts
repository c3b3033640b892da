/*
 * Answers calls about the user's houses and the communities they can choose from. `ofUser` limits
 * the house lists to the signed-in user, and deleting changes `world.houses` in place.
 */
import { Refusal, type Sandbox } from './http.ts'

export function houses({ world, get, delete: remove }: Sandbox) {
  const ofUser = (userId: string) => world.houses.filter(house => house.userId === userId)

  // Without a status in the call, only houses with "1" or "0" are listed.
  get('/app/userHouseInfo/myList', ({ user, query: { approvalStatus = '1,0' } }) =>
    ofUser(user.userId).filter(house => approvalStatus.split(',').includes(house.approvalStatus)))

  get('/app/userHouseInfo/selectUserCommunityList', ({ user }) => {
    const ids = ofUser(user.userId).map(house => house.communityId)
    // Filtering the communities lists each one once, even if the user has two houses there.
    return world.communities.filter(({ id }) => ids.includes(id))
  })

  get('/app/userHouseInfo/selectCommunityListsByLatLng', ({ query }) => {
    const [longitude, latitude] = [Number(query.addressLongitude), Number(query.addressLatitude)]
    // The distance is in degrees and serves only for sorting. Without coordinates it would be NaN;
    // `|| 0` makes all places equal, so they keep their order.
    const distance = (place: { longitude: number, latitude: number }) =>
      Math.hypot(place.longitude - longitude, place.latitude - latitude) || 0
    return world.communities
      .filter(({ communityName }) => communityName.includes(query.communityName ?? ''))
      .toSorted((a, b) => distance(a) - distance(b))
  })

  remove('/app/userHouseInfo/:id', ({ user, params }) => {
    const index = world.houses.findIndex(({ id, userId }) => id === params.id && userId === user.userId)
    if (index < 0) throw new Refusal('房屋不存在')
    world.houses.splice(index, 1)
  })

  get('/app/userNeighborhood/list', ({ user }) => ({
    rows: ofUser(user.userId).slice(0, 1).map(({ communityId, communityName }) =>
      ({ id: `n${communityId}`, neighborhoodId: communityId, communityName, areaCode: '330108' })),
  }))
}

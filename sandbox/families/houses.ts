/*
 * Lists and removes the user's houses, and finds the communities around a place. The handlers work
 * on the world's own list of houses, so a removed house is also gone from the user's communities
 * and neighbourhoods.
 */
import { Refusal, type Sandbox } from '../http.ts'

/** Distances are only for those who say where they are. */
export function houses({ world, get, delete: remove }: Sandbox) {
  const ofUser = (userId: string) => world.houses.filter(house => house.userId === userId)

  get('/app/userHouseInfo/myList', ({ user, query: { approvalStatus = '1,0' } }) =>
    ofUser(user.userId).filter(house => approvalStatus.split(',').includes(house.approvalStatus)))

  get('/app/userHouseInfo/selectUserCommunityList', ({ user }) => {
    // Filtering the communities by these ids lists each one once, even if the user has several
    // houses there.
    const ids = ofUser(user.userId).map(house => house.communityId)
    return world.communities.filter(({ id }) => ids.includes(id))
  })

  get('/app/userHouseInfo/selectCommunityListsByLatLng', ({ query }) => {
    const [longitude, latitude] = [Number(query.addressLongitude), Number(query.addressLatitude)]
    // Treats the area as flat, with 96 km to a degree of longitude and 111 km to one of latitude,
    // which fits about 30° north. A place 0.01° further north is 1.11 km away, sent as 1110
    // metres.
    const kilometres = (place: { longitude: number, latitude: number }) =>
      Math.hypot((place.longitude - longitude) * 96, (place.latitude - latitude) * 111)
    // Without a longitude, `Number` gives NaN and no distance is added. All places then compare as
    // equal, and the stable sort keeps their order.
    return world.communities
      .filter(({ communityName }) => communityName.includes(query.communityName ?? ''))
      .map(place => longitude ? { ...place, distance: Math.round(kilometres(place) * 1000) } : place)
      .toSorted((a, b) => (a.distance ?? 0) - (b.distance ?? 0))
  })

  remove('/app/userHouseInfo/:id', ({ user, params }) => {
    // Both the id and the owner must match, so another user's house is refused like one that
    // doesn't exist.
    const index = world.houses.findIndex(({ id, userId }) => id === params.id && userId === user.userId)
    if (index < 0) throw new Refusal('房屋不存在')
    world.houses.splice(index, 1)
  })

  get('/app/userNeighborhood/list', ({ user }) => ({
    rows: ofUser(user.userId).slice(0, 1).map(({ communityId, communityName }) =>
      ({ id: `n${communityId}`, neighborhoodId: communityId, communityName, areaCode: '330108' })),
  }))
}

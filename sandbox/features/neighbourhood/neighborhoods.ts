/*
 * Decides which neighbourhood a user belongs to and lets them choose or leave one.
 * `neighborhoodIdOf` answers that for the other routes: a stored choice wins, otherwise the first
 * bound house counts. Moving to another neighbourhood requires leaving the current one first.
 */
import { addResidentMenus } from '../../ground/mine.ts'
import { Refusal, type Sandbox } from '../../http.ts'
import { distance } from '../../places.ts'
import { perWorld } from '../../world.ts'
import { isBound } from '../houses/houseBindings.ts'

/** The neighbourhood that each user chose, or undefined if they left it. For users without an entry, their house decides. */
const joinedOf = perWorld(() => new Map<string, string | undefined>())

export function neighborhoods({ world, get, post, delete: remove }: Sandbox) {
  const joined = joinedOf(world)
  addResidentMenus(world, '邻里生活', [['选择社区', 'map-pin', '/pagesneighborhood/selectNeighborhood/list']])
  // `has` is needed because a stored undefined means the user left; testing the value would put
  // them back into the neighbourhood of their house.
  const neighborhoodIdOf = (userId: string) =>
    joined.has(userId) ? joined.get(userId) : world.houses.find(house => house.userId === userId && isBound(house))?.communityId

  get('/app/userNeighborhood/list', ({ user }) => ({
    rows: world.communities.filter(({ id }) => id === neighborhoodIdOf(user.userId)).map(({ id, communityName, areaCode }) =>
      ({ id: `n${id}`, neighborhoodId: id, communityName, areaCode })),
  }))
  get('/app/userNeighborhood/getNeighborhoodsByDistance', ({ query: { longitude, latitude, areaCode } }) => {
    const from = { longitude: Number(longitude), latitude: Number(latitude) }
    return world.communities.filter(community => !areaCode || community.areaCode === areaCode)
      .toSorted((a, b) => distance(a, from) - distance(b, from))
      .map(({ id, communityName, areaCode }) => ({ id, communityName, areaCode }))
  })
  post('/app/userNeighborhood/bind/:id', ({ user, params: { id } }) => {
    if (!world.communities.some(community => community.id === id)) throw new Refusal('社区不存在')
    // Having no neighbourhood or the same one passes, so binding again is allowed.
    if (![undefined, id].includes(neighborhoodIdOf(user.userId))) throw new Refusal('请先移除绑定社区')
    joined.set(user.userId, id)
  })
  remove('/app/userNeighborhood/unbind/:id', ({ user, params }) => {
    // Undefined is stored, and the entry not deleted, so that the house doesn't take over again.
    // The id must be the neighbourhood's, not the `n…` id of the list row.
    if (neighborhoodIdOf(user.userId) === params.id) joined.set(user.userId, undefined)
  })
}

/*
 * Serves the service menus, lists, details, time slots, reviews and favourites, and takes new
 * bookings. offeredIn narrows the catalogue to a community for menus and lists, while findService
 * looks through the whole catalogue for a single service. Favourites and appointments are arrays
 * shared with their own modules, and handlers change them in place.
 */
import type { ServiceOffering } from '../../../src/api/service.ts'
import { catalogueOf, type Catalogue } from '../../ground/services.ts'
import { clockOf } from '../../ground/times.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { perWorld, type User, type World } from '../../world.ts'
import { appointmentsOf } from './appointments.ts'
import { servicePackages } from '../serviceOrders/servicePackages.ts'
import { favoritesOf } from './favorites.ts'
import { groups } from './offerings.ts'

/** Without `communityId`, returns the entries and services of all communities. */
function offeredIn({ menus, services }: Catalogue, communityId = '') {
  // A group's position gives its menu id: index 0 is "1". The order of groups must therefore match
  // the ids of the top-level menus.
  const missingGroups = groups.flatMap((group, index) => group.notIn?.includes(communityId) ? [String(index + 1)] : [])
  const offered = menus.filter(({ id, parentId }) => !missingGroups.includes(id) && !missingGroups.includes(parentId))
  // A service is kept only if its menu is, so leaving out a group also removes its services.
  const ids = new Set(offered.map(({ id }) => id))
  // In community 101, service 1010 gives 1111 % 11 = 0 and is left out, while 1012 gives 2 and
  // stays.
  return {
    menus: offered,
    // In each community, about every eleventh service is missing.
    services: services.filter(({ id, menuId, enabled }) =>
      enabled !== 'N' && ids.has(menuId) && (!communityId || (Number(id) + Number(communityId)) % 11 > 0)),
  }
}

/**
 * A repeatable shuffle, so the pages of a list stay consistent between requests. Ids 1001 to 1004
 * give 4, 63, 122 and 54, and so come out as 1001, 1004, 1002, 1003. toSorted leaves the
 * catalogue's own order alone.
 */
const mix = (services: ServiceOffering[]) => services.toSorted((a, b) => Number(a.id) * 59 % 127 - Number(b.id) * 59 % 127)

/**
 * Each slot lasts one hour, so nothing starts between 11:00 and 13:00.
 */
const slotHours = [8, 9, 10, 13, 14, 15, 16, 17]
const visitsPerSlot = 3

/** A key is a day and a slot's id, with a space between them. */
export const bookedVisitCountsOf = perWorld(() => new Map<string, number>())

/**
 * A slot's id is the service id followed by the hour, so 1012 at 9 is "10129". Code that counts
 * bookings must use the same day-and-id key, or the slot stays free. The count left never falls
 * below 0, even with more than three visits.
 */
export const slotsOf = (world: World, serviceId: string, date: string) => slotHours.map((hour) => {
  const slotConfigId = `${serviceId}${hour}`
  const remaining = Math.max(0, visitsPerSlot - (bookedVisitCountsOf(world).get(`${date} ${slotConfigId}`) ?? 0))
  return { slotConfigId, slotLabel: `${clockOf(hour)}-${clockOf(hour + 1)}`, startTime: clockOf(hour), remaining, soldOut: !remaining }
})

/**
 * Blanks the long fields on a copy, so the catalogue's record keeps them for the detail request.
 */
const toRow = (service: ServiceOffering): ServiceOffering =>
  ({ ...service, description: undefined, feeDescription: undefined, serviceSources: undefined })

const sampleTitles: Record<string, string> = {
  'service-001': '日常保洁', 'service-002': '半天陪诊', 'service-003': '长者午餐', 'service-004': '挂机空调清洗',
}

export function catalogue({ world, get, post }: Sandbox) {
  const appointments = appointmentsOf(world)
  const catalogue = catalogueOf(world)
  const favorites = favoritesOf(world)

  function findService(id: string) {
    // An id such as "service-001" is matched through its title in sampleTitles; other ids are
    // compared directly.
    const service = catalogue.services.find(service => service.id === id || service.title === sampleTitles[id])
    if (!service) throw new Refusal('服务不存在或已下架')
    return service
  }

  get('/app/service/queryServiceMenuList', ({ query }) => offeredIn(catalogue, query.communityId).menus)

  get('/app/service/queryServiceInfoList', ({ query }) => {
    const { services } = offeredIn(catalogue, query.communityId)
    const found = query.menuId ? services.filter(({ menuId }) => menuId === query.menuId) : mix(services)
    return pageOf(found.map(toRow), query)
  })

  // Without a visitor the user id is undefined, so favorite is false.
  get('/app/service/queryServiceInfoById/:id', ({ params, visitor }): ServiceOffering => ({
    ...findService(params.id),
    favorite: favorites.some(({ userId, serviceId }) => userId === visitor?.userId && serviceId === params.id),
  }))

  // Uses the id of the service found, so an alias shares its slots and counts with the real
  // service.
  get('/app/service/:id/availableSlots', ({ params, query: { appointmentDate } }) =>
    ({ appointmentDate, slots: slotsOf(world, findService(params.id).id, appointmentDate) }))

  // Four stars or more is good and the rest are bad, so the two always add up to all. The three
  // key names also become the keys of the star-count answer.
  const reviewsOf = ({ query }: Call) => {
    const all = catalogue.reviews.filter(({ menuId }) => menuId === query.menuId)
    const good = all.filter(({ ratingStars }) => ratingStars > 3)
    return { all, good, bad: all.filter(review => !good.includes(review)) }
  }
  get('/app/biz/benefit/userOrder/serviceCommentList', (call) => {
    const { all, good, bad } = reviewsOf(call)
    return pageOf(call.query.type === 'good' ? good : call.query.type === 'bad' ? bad : all, call.query)
  })
  get('/app/biz/benefit/userOrder/serviceCommentStarCount', call =>
    Object.fromEntries(Object.entries(reviewsOf(call)).map(([kind, reviews]) => [kind, reviews.length])))

  // Saving the same favourite twice keeps one entry.
  post('/app/userFavorite', ({ user: { userId }, body: { serviceId, packageId } }) => {
    const isSaved = favorites.some(saved => saved.userId === userId && saved.serviceId === serviceId && saved.packageId === packageId)
    if (!isSaved) favorites.unshift({ userId, serviceId, packageId })
  })
  // Serves both removal routes. The id that isn't sent is undefined in the query and in the stored
  // row, so comparing both ids still finds the match. Removing something not saved does nothing.
  const removeFavorite = ({ user, query }: Call) => {
    const index = favorites.findIndex(({ userId, serviceId, packageId }) =>
      userId === user.userId && serviceId === query.serviceId && packageId === query.packageId)
    if (index >= 0) favorites.splice(index, 1)
  }
  get('/app/userFavorite/deleteUserFavorite', removeFavorite)
  get('/app/userFavorite/deleteUserPackageFavorite', removeFavorite)
  const ownFavorites = ({ userId }: User) => favorites.filter(favorite => favorite.userId === userId)
  // Package favourites have no serviceId and are skipped here.
  get('/app/service/queryServiceInfoListByFavorite', ({ user, query }) =>
    pageOf(ownFavorites(user).flatMap(({ serviceId }) => serviceId ? [findService(serviceId)] : []), query))
  get('/app/service/queryPackageListByFavorite', ({ user, query }) =>
    pageOf(ownFavorites(user).flatMap(({ packageId }) => servicePackages.filter(({ id }) => id === packageId)), query))

  // The fixed fields come after the body, so a caller can't choose the id, owner or status. The
  // cover is copied from the service when one is given.
  post('/app/userOrder/addUserAppointmentOrder', ({ user: { userId }, body }) => {
    const { coverImageUrl } = body.serviceId ? findService(body.serviceId) : {}
    appointments.unshift({ ...body, id: String(90001 + appointments.length), userId, appointmentStatus: '1', coverImageUrl })
  })
}

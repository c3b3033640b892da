/*
 * Keeps the homes that residents let, sell or look for, and serves the routes to search, read,
 * add, edit and delete them. `listingsOf` builds the starting list of a world, and the routes work
 * on that array in place, so an added or deleted home shows in the next search. Searches share one
 * filter and differ in an extra condition on distance, owner or role. Writes go through
 * `readHome`, which checks the body, and changes to a home go through `findHome`, which checks the
 * owner.
 */
import type { HousingListing } from '../../../src/features/houseMarket/api/housingListing.ts'
import { isMobilePhone } from '../../../src/utils/phoneNumber.ts'
import { addPhotos } from '../../ground/pictures.ts'
import { pageOf, Refusal, type Call, type Sandbox } from '../../http.ts'
import { distance } from '../../places.ts'
import { perWorld } from '../../world.ts'
import { dictionariesOf } from '../../ground/dictionaries.ts'
import { addResidentMenus, addStaffMenus } from '../../ground/mine.ts'
import { fileUrlsOf, fileIdsIn } from '../../ground/oss.ts'
import { findOrRefuse, nextId } from '../../ground/records.ts'

/**
 * Each row is user id, name and phone, the order in which `listing` takes an owner apart.
 */
const neighbours = [
  ['2', '陈先生', '13800000002'], ['n1', '李阿姨', '13900000021'], ['8', '李明', '13800000008'], ['n2', '小张', '13900000022'],
  ['n6', '周女士', '13900000023'],
]

/**
 * Compact form of a home to let or for sale. `offer` decides by type whether `price` and `trait`
 * become rent and lease term or sale price and age. `floorNum` is text because a value like "高层"
 * is allowed, and `icons` holds names parted by commas.
 */
interface Offer {
  title: string
  communityId: string
  price: number
  area: number
  /** The lease term of a home to let, or the age of a home for sale. */
  trait: string
  bedroomCount: number
  livingRoomCount: number
  floorNum: string
  orientation: string
  decorationType: string
  icons: string
}

const toLet: Offer[] = [
  {
    title: '江景三居，家电齐全，拎包入住', communityId: '101', price: 4800, area: 89, trait: '3', bedroomCount: 3, livingRoomCount: 2,
    floorNum: '12', orientation: '南北', decorationType: '精装修', icons: 'couch,bed,potted-plant',
  },
  {
    title: '金桂两居，楼下就是幼儿园', communityId: '102', price: 3200, area: 62, trait: '2', bedroomCount: 2, livingRoomCount: 1,
    floorNum: '5', orientation: '南', decorationType: '简装', icons: 'bed,chair',
  },
  {
    title: '主卧带独立卫生间，只租女生', communityId: '101', price: 1500, area: 18, trait: '1', bedroomCount: 1, livingRoomCount: 0,
    floorNum: '9', orientation: '东', decorationType: '精装修', icons: 'bed',
  },
  {
    title: '听澜四居，带大露台，可以养猫', communityId: '103', price: 5600, area: 120, trait: '3', bedroomCount: 4, livingRoomCount: 2,
    floorNum: '16', orientation: '南北', decorationType: '精装修', icons: 'house-line,couch,bathtub',
  },
  {
    title: '一室一厅，近地铁，随时看房', communityId: '101', price: 2600, area: 45, trait: '2', bedroomCount: 1, livingRoomCount: 1,
    floorNum: '3', orientation: '西南', decorationType: '', icons: 'door-open,bed',
  },
  {
    title: '翠湖小学旁两居，安静', communityId: '104', price: 3000, area: 70, trait: '3', bedroomCount: 2, livingRoomCount: 1,
    floorNum: '2', orientation: '南', decorationType: '老装修', icons: 'buildings,chair',
  },
  {
    title: '短租公寓，三个月起', communityId: '102', price: 2200, area: 38, trait: '1', bedroomCount: 1, livingRoomCount: 1,
    floorNum: '11', orientation: '北', decorationType: '精装修', icons: 'television-simple,bed',
  },
  {
    title: '下沉庭院两居，夏天很凉快', communityId: '103', price: 3900, area: 75, trait: '2', bedroomCount: 2, livingRoomCount: 2,
    floorNum: '-1', orientation: '南', decorationType: '精装修', icons: 'key,couch',
  },
]
const forSale: Offer[] = [
  {
    title: '江畔云庭三居，看得到江', communityId: '101', price: 398, area: 89, trait: '2', bedroomCount: 3, livingRoomCount: 2,
    floorNum: '18', orientation: '南北', decorationType: '精装修', icons: 'city,couch,bed',
  },
  {
    title: '金桂花园两居，满五唯一', communityId: '102', price: 256.5, area: 76, trait: '3', bedroomCount: 2, livingRoomCount: 2,
    floorNum: '高层', orientation: '南', decorationType: '简装', icons: 'house-simple,potted-plant',
  },
  {
    title: '听澜次新四居，户型方正', communityId: '103', price: 620, area: 138, trait: '1', bedroomCount: 4, livingRoomCount: 2,
    floorNum: '8', orientation: '南北', decorationType: '毛坯', icons: 'buildings,key',
  },
  {
    title: '翠湖老小区，出门就是湖', communityId: '104', price: 188, area: 58, trait: '4', bedroomCount: 2, livingRoomCount: 1,
    floorNum: '4', orientation: '东南', decorationType: '老装修', icons: 'buildings',
  },
  {
    title: '诚心卖，价格可以谈', communityId: '101', price: 452, area: 102, trait: '2', bedroomCount: 3, livingRoomCount: 2, floorNum: '6',
    orientation: '南', decorationType: '精装修', icons: 'house-line,bathtub',
  },
]
/** `trait` is the lease term for renting, or the age of the home for buying. */
type Wish = [communityId: string, price: number, trait: string, area?: number]
/**
 * Rent wishes leave out the area, as `wish` would drop it for them; wishes to buy need it, as type
 * 4 in `requiredFields` does.
 */
const toRent: Wish[] = [['101', 3000, '2'], ['103', 2000, '1'], ['102', 4500, '3'], ['101', 1800, '2']]
const toBuy: Wish[] = [['102', 230, '3', 75], ['101', 400, '2', 90], ['104', 150, '4', 50]]

type Listing = HousingListing & { communityId: string, communityName: string }

export const listingsOf = perWorld((world): Listing[] => {
  // Ids count down through the list, from 40 for the first home to 18 for the 23rd. More than 40
  // starting homes would run into zero and below.
  let count = 40
  // Leaves out the community fields, because `details` is spread last in `listing` and would
  // override them.
  type Details = Omit<Partial<HousingListing>, 'communityId' | 'communityName'>
  function listing(propertyType: string, communityId: string, details: Details, owner?: string[]): Listing {
    const id = String(count--)
    const { communityName, areaCode: cityCode } = world.communities.find(({ id }) => id === communityId)!
    // `count` has already gone down by one here. The home with id 39 sees 38, and 38 % 5 = 3 picks
    // the fourth neighbour. Without an owner, the homes thus go round the neighbours in turn.
    const [userId, contactPerson, contactPhone] = owner ?? neighbours[count % neighbours.length]
    return { id, userId, propertyType, communityId, communityName, cityCode, contactPerson, contactPhone, ...details }
  }
  function offer(type: string, { communityId, price, trait, icons, ...home }: Offer, owner?: string[]) {
    // Only homes for sale get an inside area, 80 percent of the full area in whole numbers: 76
    // gives 60.8, stored as 61.
    const priced = type === '1'
      ? { rentAmount: price, leaseTerm: trait }
      : { saleAmount: price, propertyAge: trait, insideArea: Math.round(home.area * 0.8) }
    return listing(type, communityId, {
      ...priced, ...home, elevatorCount: 2, householdCount: 4, usageType: '住宅', mediaFile: addPhotos(world, ...icons.split(',')),
    }, owner)
  }
  function wish(type: string, [communityId, price, trait, area]: Wish, owner?: string[]) {
    // Type '2' is a wish to rent, and the only other type passed in is '4', a wish to buy.
    const priced = type === '2' ? { expectedRent: price, leaseTerm: trait } : { expectedSale: price, propertyAge: trait, area }
    return listing(type, communityId, priced, owner)
  }

  const me = ['1', '王晓梅', '13800000001']
  // The order of these calls sets the ids and the owners, so a home put in the middle changes both
  // for the homes after it.
  return [
    offer('1', {
      title: '自家空着的两居，爱干净的来', communityId: '102', price: 2900, area: 60, trait: '2', bedroomCount: 2, livingRoomCount: 1,
      floorNum: '5', orientation: '南', decorationType: '精装修', icons: 'chair,potted-plant,bed',
    }, me),
    ...toLet.map(home => offer('1', home)),
    ...toRent.map(home => wish('2', home)),
    ...forSale.map(home => offer('3', home)),
    ...toBuy.map(home => wish('4', home)),
    wish('4', ['101', 500, '1', 130], me),
  ]
})

/**
 * Keyed by `propertyType`: 1 to let, 2 wanted to rent, 3 for sale, 4 wanted to buy. A type without
 * an entry is refused by `readHome`.
 */
const requiredFields: Record<string, (keyof HousingListing)[]> = {
  1: ['rentAmount', 'leaseTerm', 'title', 'mediaFile', 'floorNum', 'area', 'bedroomCount', 'livingRoomCount'],
  2: ['expectedRent', 'leaseTerm'],
  3: ['saleAmount', 'propertyAge', 'title', 'mediaFile', 'floorNum', 'area', 'insideArea', 'bedroomCount', 'livingRoomCount'],
  4: ['expectedSale', 'propertyAge', 'area'],
}
/**
 * Fields that `readHome` stores as numbers, or as null when they are blank.
 */
const numbers = [
  'bedroomCount', 'livingRoomCount', 'rentAmount', 'expectedRent', 'saleAmount', 'expectedSale', 'area', 'insideArea', 'elevatorCount',
  'householdCount',
] as const
/**
 * Fields that `readHome` stores as text, with an empty string when they are absent.
 */
const texts = [
  'title', 'floorNum', 'orientation', 'usageType', 'decorationType', 'leaseTerm', 'propertyAge', 'contactPerson', 'contactPhone',
] as const

/** In metres. */
const nearbyDistance = 5000

export function housingListings({ world, get, post, put, delete: remove }: Sandbox) {
  // This is the array the routes change, so it must be edited in place; assigning a filtered copy
  // would detach it from what `listingsOf` built.
  const all = listingsOf(world)
  const base = '/app/neighborhoodPropertyInfo'
  // The keys are the codes that listings store in `propertyType`, `leaseTerm` and `propertyAge`,
  // and they must stay in step with `requiredFields` and the starting homes.
  Object.assign(dictionariesOf(world), {
    area_dict: { 330108: '滨江区', 330106: '西湖区' },
    property_type: { 1: '出租', 2: '求租', 3: '卖房', 4: '买房' },
    lease_term: { 1: '短租', 2: '半年', 3: '一年及以上' },
    property_age: { 1: '5年以内', 2: '5-10年', 3: '10-20年', 4: '20年以上' },
  })
  addResidentMenus(world, '邻里生活', [
    ['租房', 'key', '/pagesneighborhood/propertyRent/list'], ['买房卖房', 'buildings', '/pagesneighborhood/propertyBuySell/list'],
  ])
  // The word 'property' here is also the role that the `allList` route demands.
  addStaffMenus(world, 'property', [
    ['租房管理', 'key', '/pagesneighborhood/propertyRent/manageList'], ['买卖管理', 'buildings', '/pagesneighborhood/propertyBuySell/manageList'],
  ])

  // Returns a copy, so the picture addresses are worked out per answer and not stored. Wishes may
  // have no `mediaFile`, hence the empty text.
  const withPictures = (home: Listing): Listing => ({ ...home, mediaFileUrl: fileUrlsOf(world, String(home.mediaFile ?? '')) })

  function isFound(home: Listing, query: Record<string, string>) {
    // Both limits are inclusive, and a blank one is ignored. An undefined value turns into NaN and
    // fails any limit given, so a starting rent wish without an area disappears once `minArea` is
    // set.
    const isWithin = (value: unknown, lowest?: string, highest?: string) =>
      (!lowest || Number(value) >= Number(lowest)) && (!highest || Number(value) <= Number(highest))
    // The type must match exactly, so a query without `propertyType` finds nothing. One pair of
    // rent limits serves offers and wishes, because `??` falls through to the expected rent when
    // `rentAmount` is null or undefined; the sale limits work alike.
    return home.propertyType === query.propertyType
      && `${home.title ?? ''} ${home.communityName}`.includes(query.keyword ?? '')
      && (!query.leaseTerm || home.leaseTerm === query.leaseTerm) && (!query.propertyAge || home.propertyAge === query.propertyAge)
      && isWithin(home.rentAmount ?? home.expectedRent, query.minRent, query.maxRent)
      && isWithin(home.saleAmount ?? home.expectedSale, query.minSale, query.maxSale) && isWithin(home.area, query.minArea, query.maxArea)
  }
  // Filtering comes before paging, so that the pages are cut from matching homes only.
  const pageOfFound = (query: Record<string, string>, isWanted: (home: Listing) => boolean = () => true) =>
    pageOf(all.filter(home => isWanted(home) && isFound(home, query)).map(withPictures), query).fields

  const communityOf = (communityId: string) => world.communities.find(({ id }) => id === communityId)
  /** `location` "3" means anywhere. */
  function isNear(home: Listing, { location = '3', addressLongitude, addressLatitude }: Record<string, string>) {
    if (location === '3') return true
    const point = { longitude: Number(addressLongitude), latitude: Number(addressLatitude) }
    // Any `location` other than "3" means within the radius. Without a longitude nothing counts as
    // near, and the distance is not worked out. A home at exactly 5000 metres is left out.
    return Boolean(addressLongitude) && distance(communityOf(home.communityId)!, point) < nearbyDistance
  }

  // Passing `userId` turns on the check of the owner. Reading a home leaves it out, while editing
  // and deleting pass the caller's id.
  function findHome(id: unknown, userId?: string) {
    const home = findOrRefuse(all, id, '该房源已下架')
    if (userId && home.userId !== userId) throw new Refusal('只能修改自己发布的房源')
    return home
  }

  // Checks the whole body before it returns anything, and leaves out `id` and `userId`, so an edit
  // cannot move a home to another id or owner.
  function readHome({ body }: Call): Omit<Listing, 'id' | 'userId'> {
    const propertyType = String(body.propertyType)
    const community = communityOf(String(body.communityId))
    const mediaFile = fileIdsIn(world, body.mediaFile).join(',')
    // A zero is not missing, since String(0) is "0"; a single room with no living room can
    // therefore be listed. Blanks alone do count as missing. Pictures are judged by the ids found
    // by `fileIdsIn`, not by the raw text.
    const isMissing = (field: keyof HousingListing) => String((field === 'mediaFile' ? mediaFile : body[field]) ?? '').trim() === ''
    const isComplete = requiredFields[propertyType] && !requiredFields[propertyType].some(isMissing) && body.contactPerson
    if (!community || !isComplete) throw new Refusal('请把房源信息填写完整')
    if (!isMobilePhone(body.contactPhone)) throw new Refusal('手机号格式错误')
    // Blank fields become null, because Number('') would be 0. A rent of 0 would stop `??` in
    // `isFound` from reaching the expected rent.
    const amounts = numbers.map(field => [field, isMissing(field) ? null : Number(body[field])] as const)
    // The negated comparison catches NaN as well as negative numbers; `amount < 0` would let text
    // such as "abc" through.
    if (amounts.some(([, amount]) => amount !== null && !(amount >= 0))) throw new Refusal('数字填写不正确')
    // The community's name and area code come from the world's record, not from the body, so they
    // agree with the id.
    return {
      ...Object.fromEntries(texts.map(field => [field, String(body[field] ?? '')])), ...Object.fromEntries(amounts),
      propertyType, mediaFile, communityId: community.id, communityName: community.communityName, cityCode: community.areaCode,
    }
  }

  get(`${base}/list`, ({ query }) => pageOfFound(query, home => isNear(home, query)))
  get(`${base}/myList`, ({ user, query }) => pageOfFound(query, home => home.userId === user.userId))
  get(`${base}/allList`, ({ user, query }) => {
    if (user.role !== 'property') throw new Refusal('没有权限')
    return pageOfFound(query)
  })
  get(`${base}/:id`, ({ params }) => withPictures(findHome(params.id)))

  // New homes go to the front of the list. `void` drops the new length that `unshift` returns, so
  // it does not become the answer.
  post(`${base}/userAdd`, call =>
    void all.unshift({ ...readHome(call), id: nextId(all), userId: call.user.userId } as Listing))
  // The arguments run from left to right: first the owner is checked, then the body. Both can
  // throw before anything is assigned, so a refused edit leaves the home as it was.
  put(`${base}/userEdit`, call => void Object.assign(findHome(call.body.id, call.user.userId), readHome(call)))
  // `findHome` throws for an unknown or foreign home, which keeps `indexOf` from giving -1;
  // `splice` would then remove the last home.
  remove(`${base}/userDel/:id`, ({ user, params }) => void all.splice(all.indexOf(findHome(params.id, user.userId)), 1))
}

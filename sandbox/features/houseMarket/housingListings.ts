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

const neighbours = [
  ['2', '陈先生', '13800000002'], ['n1', '李阿姨', '13900000021'], ['8', '李明', '13800000008'], ['n2', '小张', '13900000022'],
  ['n6', '周女士', '13900000023'],
]

/** `trait` is the lease term of a home to let, or the age of a home for sale. */
type Offer = [
  communityId: string, price: number, area: number, trait: string, rooms: [number, number], floorNum: string, orientation: string,
  decorationType: string, icons: string, title: string,
]

const toLet: Offer[] = [
  ['101', 4800, 89, '3', [3, 2], '12', '南北', '精装修', 'couch,bed,potted-plant', '江景三居，家电齐全，拎包入住'],
  ['102', 3200, 62, '2', [2, 1], '5', '南', '简装', 'bed,chair', '金桂两居，楼下就是幼儿园'],
  ['101', 1500, 18, '1', [1, 0], '9', '东', '精装修', 'bed', '主卧带独立卫生间，只租女生'],
  ['103', 5600, 120, '3', [4, 2], '16', '南北', '精装修', 'house-line,couch,bathtub', '听澜四居，带大露台，可以养猫'],
  ['101', 2600, 45, '2', [1, 1], '3', '西南', '', 'door-open,bed', '一室一厅，近地铁，随时看房'],
  ['104', 3000, 70, '3', [2, 1], '2', '南', '老装修', 'buildings,chair', '翠湖小学旁两居，安静'],
  ['102', 2200, 38, '1', [1, 1], '11', '北', '精装修', 'television-simple,bed', '短租公寓，三个月起'],
  ['103', 3900, 75, '2', [2, 2], '-1', '南', '精装修', 'key,couch', '下沉庭院两居，夏天很凉快'],
]
const forSale: Offer[] = [
  ['101', 398, 89, '2', [3, 2], '18', '南北', '精装修', 'city,couch,bed', '江畔云庭三居，看得到江'],
  ['102', 256.5, 76, '3', [2, 2], '高层', '南', '简装', 'house-simple,potted-plant', '金桂花园两居，满五唯一'],
  ['103', 620, 138, '1', [4, 2], '8', '南北', '毛坯', 'buildings,key', '听澜次新四居，户型方正'],
  ['104', 188, 58, '4', [2, 1], '4', '东南', '老装修', 'buildings', '翠湖老小区，出门就是湖'],
  ['101', 452, 102, '2', [3, 2], '6', '南', '精装修', 'house-line,bathtub', '诚心卖，价格可以谈'],
]
/** `trait` is the lease term for renting, or the age of the home for buying. */
type Wish = [communityId: string, price: number, trait: string, area?: number]
const toRent: Wish[] = [['101', 3000, '2'], ['103', 2000, '1'], ['102', 4500, '3'], ['101', 1800, '2']]
const toBuy: Wish[] = [['102', 230, '3', 75], ['101', 400, '2', 90], ['104', 150, '4', 50]]

type Listing = HousingListing & { communityId: string, communityName: string }

export const listingsOf = perWorld((world): Listing[] => {
  let count = 40
  type Details = Omit<Partial<HousingListing>, 'communityId' | 'communityName'>
  function listing(propertyType: string, communityId: string, details: Details, owner?: string[]): Listing {
    const id = String(count--)
    const { communityName, areaCode: cityCode } = world.communities.find(({ id }) => id === communityId)!
    const [userId, contactPerson, contactPhone] = owner ?? neighbours[count % neighbours.length]
    return { id, userId, propertyType, communityId, communityName, cityCode, contactPerson, contactPhone, ...details }
  }
  function offer(type: string, home: Offer, owner?: string[]) {
    const [communityId, price, area, trait, [bedroomCount, livingRoomCount], floorNum, orientation, decorationType, icons, title] = home
    const priced = type === '1'
      ? { rentAmount: price, leaseTerm: trait }
      : { saleAmount: price, propertyAge: trait, insideArea: Math.round(area * 0.8) }
    return listing(type, communityId, {
      ...priced, area, bedroomCount, livingRoomCount, floorNum, orientation, decorationType, title, elevatorCount: 2, householdCount: 4,
      usageType: '住宅', mediaFile: addPhotos(world, ...icons.split(',')),
    }, owner)
  }
  function wish(type: string, [communityId, price, trait, area]: Wish, owner?: string[]) {
    const priced = type === '2' ? { expectedRent: price, leaseTerm: trait } : { expectedSale: price, propertyAge: trait, area }
    return listing(type, communityId, priced, owner)
  }

  const me = ['1', '王晓梅', '13800000001']
  return [
    offer('1', ['102', 2900, 60, '2', [2, 1], '5', '南', '精装修', 'chair,potted-plant,bed', '自家空着的两居，爱干净的来'], me),
    ...toLet.map(home => offer('1', home)),
    ...toRent.map(home => wish('2', home)),
    ...forSale.map(home => offer('3', home)),
    ...toBuy.map(home => wish('4', home)),
    wish('4', ['101', 500, '1', 130], me),
  ]
})

const requiredFields: Record<string, (keyof HousingListing)[]> = {
  1: ['rentAmount', 'leaseTerm', 'title', 'mediaFile', 'floorNum', 'area', 'bedroomCount', 'livingRoomCount'],
  2: ['expectedRent', 'leaseTerm'],
  3: ['saleAmount', 'propertyAge', 'title', 'mediaFile', 'floorNum', 'area', 'insideArea', 'bedroomCount', 'livingRoomCount'],
  4: ['expectedSale', 'propertyAge', 'area'],
}
const numbers = [
  'bedroomCount', 'livingRoomCount', 'rentAmount', 'expectedRent', 'saleAmount', 'expectedSale', 'area', 'insideArea', 'elevatorCount',
  'householdCount',
] as const
const texts = [
  'title', 'floorNum', 'orientation', 'usageType', 'decorationType', 'leaseTerm', 'propertyAge', 'contactPerson', 'contactPhone',
] as const

/** In metres. */
const nearbyDistance = 5000

export function housingListings({ world, get, post, put, delete: remove }: Sandbox) {
  const all = listingsOf(world)
  const base = '/app/neighborhoodPropertyInfo'
  Object.assign(dictionariesOf(world), {
    area_dict: { 330108: '滨江区', 330106: '西湖区' },
    property_type: { 1: '出租', 2: '求租', 3: '卖房', 4: '买房' },
    lease_term: { 1: '短租', 2: '半年', 3: '一年及以上' },
    property_age: { 1: '5年以内', 2: '5-10年', 3: '10-20年', 4: '20年以上' },
  })
  addResidentMenus(world, '邻里生活', [
    ['租房', 'key', '/pagesneighborhood/propertyRent/list'], ['买房卖房', 'buildings', '/pagesneighborhood/propertyBuySell/list'],
  ])
  addStaffMenus(world, 'property', [
    ['租房管理', 'key', '/pagesneighborhood/propertyRent/manageList'], ['买卖管理', 'buildings', '/pagesneighborhood/propertyBuySell/manageList'],
  ])

  const withPictures = (home: Listing): Listing => ({ ...home, mediaFileUrl: fileUrlsOf(world, String(home.mediaFile ?? '')) })

  function isFound(home: Listing, query: Record<string, string>) {
    const isWithin = (value: unknown, lowest?: string, highest?: string) =>
      (!lowest || Number(value) >= Number(lowest)) && (!highest || Number(value) <= Number(highest))
    return home.propertyType === query.propertyType
      && `${home.title ?? ''} ${home.communityName}`.includes(query.keyword ?? '')
      && (!query.leaseTerm || home.leaseTerm === query.leaseTerm) && (!query.propertyAge || home.propertyAge === query.propertyAge)
      && isWithin(home.rentAmount ?? home.expectedRent, query.minRent, query.maxRent)
      && isWithin(home.saleAmount ?? home.expectedSale, query.minSale, query.maxSale) && isWithin(home.area, query.minArea, query.maxArea)
  }
  const pageOfFound = (query: Record<string, string>, isWanted: (home: Listing) => boolean = () => true) =>
    pageOf(all.filter(home => isWanted(home) && isFound(home, query)).map(withPictures), query).fields

  const communityOf = (communityId: string) => world.communities.find(({ id }) => id === communityId)
  /** `location` "3" means anywhere. */
  function isNear(home: Listing, { location = '3', addressLongitude, addressLatitude }: Record<string, string>) {
    if (location === '3') return true
    const point = { longitude: Number(addressLongitude), latitude: Number(addressLatitude) }
    return Boolean(addressLongitude) && distance(communityOf(home.communityId)!, point) < nearbyDistance
  }

  function findHome(id: unknown, userId?: string) {
    const home = findOrRefuse(all, id, '该房源已下架')
    if (userId && home.userId !== userId) throw new Refusal('只能修改自己发布的房源')
    return home
  }

  function readHome({ body }: Call): Omit<Listing, 'id' | 'userId'> {
    const propertyType = String(body.propertyType)
    const community = communityOf(String(body.communityId))
    const mediaFile = fileIdsIn(world, body.mediaFile).join(',')
    const isMissing = (field: keyof HousingListing) => String((field === 'mediaFile' ? mediaFile : body[field]) ?? '').trim() === ''
    const isComplete = requiredFields[propertyType] && !requiredFields[propertyType].some(isMissing) && body.contactPerson
    if (!community || !isComplete) throw new Refusal('请把房源信息填写完整')
    if (!isMobilePhone(body.contactPhone)) throw new Refusal('手机号格式错误')
    const amounts = numbers.map(field => [field, isMissing(field) ? null : Number(body[field])] as const)
    if (amounts.some(([, amount]) => amount !== null && !(amount >= 0))) throw new Refusal('数字填写不正确')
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

  post(`${base}/userAdd`, call =>
    void all.unshift({ ...readHome(call), id: nextId(all), userId: call.user.userId } as Listing))
  put(`${base}/userEdit`, call => void Object.assign(findHome(call.body.id, call.user.userId), readHome(call)))
  remove(`${base}/userDel/:id`, ({ user, params }) => void all.splice(all.indexOf(findHome(params.id, user.userId)), 1))
}

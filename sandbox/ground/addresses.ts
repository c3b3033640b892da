import type { AreaStreet, PlaceSearchResult, ReverseGeocodeResult, UserAddress } from '../../src/api/address.ts'
import { isMobilePhone } from '../../src/utils/phoneNumber.ts'
import { addressOf, subdistrictsOf } from '../city.ts'
import { Refusal, type Call, type Sandbox } from '../http.ts'
import { city, findPlaces, fullAddress, placesOf, placesWithin, province } from '../places.ts'
import { perWorld } from '../world.ts'
import { findOwn } from './records.ts'

type StoredAddress = UserAddress & { id: string, userId: string }

const door = /\d+(?:幢|栋|座|号楼)[^\s,，;；。]*/
const labels = /^(?:收货人|收件人|联系人|姓名|手机号?|电话|地址|收货地址)[:：]?/

function readMessage(content: string): Record<string, string> {
  const parts = content.split(/[\s,，;；。]+/).map(part => part.replace(labels, '')).filter(Boolean)
  const doorNumber = content.match(door)?.[0] ?? ''
  const address = parts.find(part => /[省市区路苑庭园]|新邨/.test(part)) ?? ''
  const name = parts.find(part => part !== address && /^[\u4e00-\u9fa5]{2,6}$/.test(part) && !/默认|先生$|女士$/.test(part.slice(0, 2))) ?? ''
  return {
    地址: address.replace(doorNumber, ''),
    省份: address.match(/^..省/)?.[0] ?? '',
    城市: address.match(/([^省]{2,3}市)/)?.[0] ?? '',
    地区: address.match(/([^市]{2,3}区)/)?.[0] ?? '',
    门牌: doorNumber,
    姓名: name.replace(/先生|女士/, ''),
    先生或女士: content.match(/先生|女士/)?.[0] ?? '',
    电话号码: content.match(/(?<!\d)1\d{10}(?!\d)/)?.[0] ?? '',
    是否是默认: content.includes('默认') ? /不.{0,3}默认/.test(content) ? '否' : '是' : '',
  }
}

const addressBookOf = perWorld((world) => {
  const places = placesOf(world)
  let count = 0

  function store(userId: string, record: UserAddress): StoredAddress {
    return { ...record, id: String(++count), userId }
  }

  function seed(userId: string, placeName: string, doorNumber: string, more: Partial<UserAddress>) {
    const place = places.find(({ name }) => name === placeName)!
    const { areaCode, areaName, streetCode, streetName } = addressOf(place)!
    const { nickName = '', phonenumber = '', sex } = world.users.find(user => user.userId === userId)!
    return store(userId, {
      address: fullAddress(place) + place.name, doorNumber, areaCode, areaName, streetCode, streetName,
      addressLongitude: String(place.longitude), addressLatitude: String(place.latitude),
      contactPerson: nickName, contactPhone: phonenumber, addressTitle: sex === '1' ? '2' : '1', addressLabel: '', isDefault: '0', ...more,
    })
  }
  const stored = [
    seed('1', '江畔云庭', '3幢1单元1202室', { addressLabel: '1', isDefault: '1' }),
    seed('1', '云帆大厦', 'B座17楼', { addressLabel: '2' }),
    seed('1', '翠湖新邨', '12幢302室', { addressLabel: '4', contactPerson: '王建平', contactPhone: '13900000011', addressTitle: '1' }),
    seed('2', '江畔云庭', '5幢803室', { addressLabel: '1', isDefault: '1' }),
  ]
  return { stored, store }
})

export function addresses({ world, get, post, put, delete: remove }: Sandbox) {
  const places = placesOf(world)
  const { stored, store } = addressBookOf(world)

  const findAddress = (call: Call, id: string) => findOwn(stored, call, id, '地址不存在')

  function check({ address, doorNumber, contactPerson, contactPhone }: UserAddress) {
    if (!address || !doorNumber || !contactPerson) throw new Refusal('请填写完整的收货地址')
    if (!isMobilePhone(contactPhone)) throw new Refusal('手机号格式不正确')
  }

  function keepOneDefault(saved: StoredAddress) {
    if (saved.isDefault !== '1') return
    for (const address of stored) if (address.userId === saved.userId && address !== saved) address.isDefault = '0'
  }

  get('/app/userAddressManage/list', ({ user }) => stored.filter(({ userId }) => userId === user.userId))
  get('/app/userAddressManage/:id', call => findAddress(call, call.params.id))

  post('/app/userAddressManage/add', ({ user, body }) => {
    check(body)
    const added = store(user.userId, body)
    stored.push(added)
    keepOneDefault(added)
  })

  put('/app/userAddressManage', (call) => {
    check(call.body)
    const address = findAddress(call, call.body.id)
    Object.assign(address, call.body, { userId: address.userId })
    keepOneDefault(address)
  })

  remove('/app/userAddressManage/:id', (call) => {
    stored.splice(stored.indexOf(findAddress(call, call.params.id)), 1)
  })

  get('/app/userAddressManage/getAddressByLocation', ({ query }): ReverseGeocodeResult | undefined => {
    const position = { longitude: Number(query.longitude), latitude: Number(query.latitude) }
    const address = addressOf(position)
    if (!address) return undefined
    const { areaCode, areaName, streetCode, streetName, road, number } = address
    const [nearest] = placesWithin(places, 500, position)
    return {
      ...(nearest ? { longitude: nearest.longitude, latitude: nearest.latitude } : position),
      address: nearest ? fullAddress(nearest) + nearest.name : province + city + areaName + road + number,
      recommendAddress: nearest ? `${areaName}${nearest.name}附近` : areaName + road,
      areaCode, areaName, streetCode, streetName,
    }
  })

  get('/app/userAddressManage/searchAddress', ({ query }) => {
    const start = (Number(query.pageIndex) - 1) * Number(query.pageSize)
    const found = findPlaces(places, query.keyword).slice(start, start + Number(query.pageSize))
    return {
      data: found.map((place): PlaceSearchResult =>
        ({ title: place.name, address: fullAddress(place), location: { lng: place.longitude, lat: place.latitude } })),
    }
  })

  get('/app/areaStreet/list', ({ query }): AreaStreet[] => subdistrictsOf(query.districtCode))

  post('/app/agent/extractFields', ({ body: { content, fields } }) => {
    const found = readMessage(content)
    return Object.fromEntries(fields.map((field: string) => [field, found[field] ?? '']))
  })
}

/*
 * Describes the calls that list, read, add, change and delete a user's addresses, together with
 * lookups of places and streets and the extraction of address fields from free text. Adding and
 * changing are built from one shared set of body fields, so a field added there applies to both.
 */
import type { Calls } from '../../callSpec.ts'

/**
 * The add call takes exactly these fields, and the update call spreads them and adds `id`, which a
 * new address doesn't have yet. Coordinates are 'any' here, but 'number' in the lookup by
 * location.
 */
const address = {
  address: 'text', doorNumber: 'text', addressLongitude: 'any', addressLatitude: 'any', areaCode: 'text', areaName: 'text',
  streetCode: 'text', streetName: 'text', contactPerson: 'text', addressTitle: 'text', contactPhone: 'text', addressLabel: 'text',
  isDefault: 'text',
} as const

export const calls: Calls = {
  'GET /app/userAddressManage/list': {
    answer: `address doorNumber areaCode areaName streetCode streetName addressLongitude addressLatitude contactPerson contactPhone
      addressTitle addressLabel isDefault id`,
  },
  'GET /app/userAddressManage/:id': {
    answer: `address doorNumber areaCode areaName streetCode streetName addressLongitude addressLatitude contactPerson contactPhone
      addressTitle addressLabel isDefault id userId`,
  },
  'POST /app/userAddressManage/add': { body: address },
  'PUT /app/userAddressManage': { body: { ...address, id: 'id' }, wholeRecord: true },
  'DELETE /app/userAddressManage/:id': {},
  'GET /app/userAddressManage/getAddressByLocation': {
    query: { longitude: 'number', latitude: 'number' },
    answer: 'longitude latitude address recommendAddress areaCode areaName|district streetCode streetName',
  },
  'GET /app/userAddressManage/searchAddress': {
    query: { keyword: 'text', pageIndex: 'number', pageSize: 'number', region: 'text' },
    answer: 'title address location lng lat',
  },
  'GET /app/areaStreet/list': { query: { districtCode: 'id' }, answer: 'streetCode streetName' },
  'POST /app/agent/extractFields': { body: { content: 'text', fields: 'list' }, answer: '地区 地址 门牌 省份 城市 姓名 先生或女士 电话号码 是否是默认' },
}

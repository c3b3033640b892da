import type { Calls } from '../../listen.ts'

const address = {
  address: 'text', doorNumber: 'text', addressLongitude: 'any', addressLatitude: 'any', areaCode: 'text', areaName: 'text',
  streetCode: 'text', streetName: 'text', contactPerson: 'text', addressTitle: 'text', contactPhone: 'text', addressLabel: 'text',
  isDefault: 'text',
} as const

export const calls: Calls = {
  'GET /app/userAddressManage/list': {},
  'GET /app/userAddressManage/:id': {},
  'POST /app/userAddressManage/add': { body: address },
  'PUT /app/userAddressManage': { body: { ...address, id: 'id' }, whole: true },
  'DELETE /app/userAddressManage/:id': {},
  'GET /app/userAddressManage/getAddressByLocation': { query: { longitude: 'number', latitude: 'number' } },
  'GET /app/userAddressManage/searchAddress': { query: { keyword: 'text', pageIndex: 'number', pageSize: 'number', region: 'text' } },
  'GET /app/areaStreet/list': { query: { districtCode: 'id' } },
  'POST /app/agent/extractFields': { body: { content: 'text', fields: 'list' } },
}

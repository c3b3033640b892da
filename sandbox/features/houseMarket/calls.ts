/*
 * Describes the calls of the housing routes as data: the kind of each query or body field, and the
 * names of the fields in an answer. Common groups of fields are declared once and spread into the
 * routes that share them, so a change to a group reaches all of those routes.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by the three list routes. `as const` keeps kinds such as 'text' as literal types, which
 * would otherwise widen to string.
 */
const filters = {
  propertyType: 'text', keyword: 'text', minRent: 'number', maxRent: 'number', leaseTerm: 'text', minSale: 'number', maxSale: 'number',
  minArea: 'number', maxArea: 'number', propertyAge: 'text',
} as const

/**
 * Serves both adding and editing; the edit adds only the `id`.
 */
const listing = {
  propertyType: 'text', cityName: 'text', cityCode: 'id', communityName: 'text', communityId: 'id', bedroomCount: 'text',
  livingRoomCount: 'text', rentAmount: 'text', leaseTermDesc: 'text', leaseTerm: 'text', saleAmount: 'text', propertyAgeDesc: 'text',
  propertyAge: 'text', title: 'text', mediaFile: 'text', floorNum: 'text', area: 'text', insideArea: 'text', orientation: 'text',
  elevatorCount: 'text', householdCount: 'text', usageType: 'text', decorationType: 'text', expectedRent: 'text',
  expectedSale: 'text', contactPerson: 'text', contactPhone: 'text',
} as const

/**
 * One text with the names parted by spaces and line breaks, used for the lists and for the single
 * home alike.
 */
const home = `id userId propertyType cityCode communityId communityName bedroomCount livingRoomCount rentAmount expectedRent saleAmount
  expectedSale leaseTerm propertyAge title mediaFile mediaFileUrl floorNum area insideArea orientation elevatorCount householdCount
  usageType decorationType contactPerson contactPhone`

export const calls: Calls = {
  'GET /app/neighborhoodPropertyInfo/list': {
    query: { ...pageFields, ...filters, communityId: 'id', location: 'text', addressLongitude: 'number', addressLatitude: 'number' },
    answer: home,
  },
  'GET /app/neighborhoodPropertyInfo/myList': { query: { ...pageFields, ...filters, neighborhoodId: 'id' }, answer: home },
  'GET /app/neighborhoodPropertyInfo/allList': { query: { ...pageFields, ...filters }, answer: home },
  'GET /app/neighborhoodPropertyInfo/:id': { answer: home },
  'POST /app/neighborhoodPropertyInfo/userAdd': { body: listing },
  'PUT /app/neighborhoodPropertyInfo/userEdit': { body: { ...listing, id: 'id' }, wholeRecord: true },
  'DELETE /app/neighborhoodPropertyInfo/userDel/:id': {},
}

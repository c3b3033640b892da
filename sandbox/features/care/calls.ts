/*
 * Declares the requests to list, create, change and delete care services.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Shared by creating and changing, so `id` is among the fields for both. The change also sets
 * `wholeRecord`, as with borrowing requests.
 */
const request = {
  id: 'id', contactName: 'text', phone: 'text', careServiceType: 'text', caredPersonName: 'text', caredPersonAge: 'number',
  pickUpAddress: 'text', dropOffAddress: 'text', careTime: 'text', childPhoto: 'text', remark: 'text', serviceCycle: 'text',
} as const

export const calls: Calls = {
  'GET /app/userCareServices/list': {
    query: pageFields,
    answer: `contactName phone id serviceCycle remark childPhoto status caredPersonName caredPersonAge pickUpAddress dropOffAddress
      careTime careServiceType`,
  },
  'POST /app/userCareServices': { body: request },
  'PUT /app/userCareServices': { body: request, wholeRecord: true },
  'DELETE /app/userCareServices/:id': {},
}

/*
 * Declares the requests for borrowing items, from the search for an item to its return. Residents
 * create, change, cancel and delete their requests, and staff hand items out with `outbound` or
 * turn a request down with `propertyCancel`. `restock` ends a borrowing.
 */
import { pageFields, type Calls } from '../../callSpec.ts'

/**
 * Used for both creating and changing a request. The handler takes the borrower's name and contact
 * from the user's account, not from these fields.
 */
const request = {
  itemName: 'text', rentalItemId: 'id', borrowerName: 'text', contactInfo: 'text', borrowTime: 'text', planReturnTime: 'text',
  borrowerStock: 'number', type: 'text', isHomeDelivery: 'text',
} as const

/**
 * `outboundStock` and `inboundStock` are separate from `borrowerStock`, because fewer items may be
 * handed out than requested, and fewer returned than handed out.
 */
export const calls: Calls = {
  'GET /app/rentalBorrowRecord/queryRentalItemPage': {
    query: { communityId: 'id', itemName: 'text' },
    answer: 'itemId itemName remainingStock rentalCategoryType',
  },
  'GET /app/rentalBorrowRecord/list': { query: pageFields, answer: 'id itemName borrowTime returnTime type status' },
  'GET /app/rentalBorrowRecord/communityList': {
    query: { ...pageFields, status: 'text' },
    answer: 'id itemName borrowerStock borrowerName contactInfo type status',
  },
  'GET /app/rentalBorrowRecord/:id': {
    answer: `id rentalItemId itemName borrowerName contactInfo isHomeDelivery borrowerStock borrowTime planReturnTime type status
      outboundTime outboundStock outboundMedia outboundRemark`,
  },
  'POST /app/rentalBorrowRecord': { body: request },
  'PUT /app/rentalBorrowRecord': { body: request, wholeRecord: true },
  'PUT /app/rentalBorrowRecord/residentCancel': { body: { id: 'id', rentalItemId: 'id' } },
  'PUT /app/rentalBorrowRecord/propertyCancel': { body: { id: 'id', rentalItemId: 'id' } },
  'PUT /app/rentalBorrowRecord/outbound': {
    body: { id: 'id', outboundTime: 'text', outboundMedia: 'text', outboundRemark: 'text', outboundStock: 'number' },
  },
  'PUT /app/rentalBorrowRecord/restock': {
    body: { id: 'id', returnTime: 'text', returnMedia: 'text', returnRemark: 'text', inboundStock: 'number', isDamage: 'text' },
  },
  'DELETE /app/rentalBorrowRecord/:id': {},
}

/**
 * Names the status and borrow codes of rentals; they are texts, so a number never equals them
 * under `===`.
 */
export const rentalStatus = {
  WAITING_RENTAL: '0',
  WAITING_RECEIVE: '2',
  RENTING: '3',
  RETURN_APPROVAL: '4',
  PROPERTY_CANCELLED: '8',
  CANCELLED: '9',
  COMPLETED: '10',
} as const

export const rentalBorrowType = { SELECT: '0', SCAN: '1' } as const

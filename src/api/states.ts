/** Codes that many kinds of records share. Other codes are beside the type of their record. */

/** The values of `payStatus`. Car washes and venues have their own. */
export const payStates = { unpaid: '1', failed: '2', paid: '3', refunded: '4', refunding: '5', refundFailed: '6' }

/** The values of `stockType`. With `limited`, only `stock` pieces are left. */
export const stockTypes = { unlimited: '0', limited: '1' }

/** The values of `approvalStatus`. */
export const approvalStates = { pending: '0', approved: '1', rejected: '2' }

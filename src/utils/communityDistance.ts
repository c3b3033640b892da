/**
 * Gives a promise that resolves without a value.
 */
export async function matchNearestCommunity() {}

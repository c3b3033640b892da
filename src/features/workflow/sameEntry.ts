import type { WflowOrgEntry } from './api/organisation'

const keyOf = ({ id, type }: WflowOrgEntry) => `${type || 'user'}:${id}`

/**
 * Returns whether two entries are the same person or department. A department may have the same id as a person, so the type is compared,
 * too.
 */
export const sameEntry = (one: WflowOrgEntry) => (other: WflowOrgEntry) => keyOf(one) === keyOf(other)

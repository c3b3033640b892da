import type { WflowOrgEntry } from './api/organisation'

const keyOf = ({ id, type }: WflowOrgEntry) => `${type || 'user'}:${id}`

/**
 * Returns a function that checks whether another entry is the same person or department. It also compares the types, because a department
 * may have the same id as a person.
 */
export const sameEntry = (one: WflowOrgEntry) => (other: WflowOrgEntry) => keyOf(one) === keyOf(other)

import type { WflowOrgEntry } from './api/organisation'

const keyOf = ({ id, type }: WflowOrgEntry) => `${type || 'user'}:${id}`

/** Compares the types and the ids of two entries, because a department may have the id of a person. */
export const sameEntry = (one: WflowOrgEntry) => (other: WflowOrgEntry) => keyOf(one) === keyOf(other)

import type { WflowOrgEntry } from './api/organisation'

const keyOf = ({ id, type }: WflowOrgEntry) => `${type || 'user'}:${id}`

/** A department may have the id of a person. */
export const sameEntry = (one: WflowOrgEntry) => (other: WflowOrgEntry) => keyOf(one) === keyOf(other)

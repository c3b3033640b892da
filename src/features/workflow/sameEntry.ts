import type { WflowOrgEntry } from './api/organisation'

const keyOf = ({ id, type }: WflowOrgEntry) => `${type || 'user'}:${id}`

/** A department may have the same id as a person, so the type counts too. */
export const sameEntry = (one: WflowOrgEntry) => (other: WflowOrgEntry) => keyOf(one) === keyOf(other)

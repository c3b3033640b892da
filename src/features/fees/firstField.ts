import { firstGiven } from '@/utils/shapes'

/** Returns the first of the named fields that has a value. Versions of the server use different names for the same field. */
export const firstField = (fields: Record<string, unknown>, ...names: string[]) => firstGiven(...names.map(name => fields[name]))

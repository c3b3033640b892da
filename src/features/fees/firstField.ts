import { firstGiven } from '@/utils/shapes'

/** Returns the first of the named fields that has a value, because versions of the server name a field differently. */
export const firstField = (fields: Record<string, unknown>, ...names: string[]) => firstGiven(...names.map(name => fields[name]))

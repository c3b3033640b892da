import { firstGiven } from '@/utils/shapes'

/** The name of a field depends on the version of the server. */
export const firstField = (fields: Record<string, unknown>, ...names: string[]) => firstGiven(...names.map(name => fields[name]))

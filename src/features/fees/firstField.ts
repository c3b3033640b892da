import { firstGiven } from '@/utils/shapes'

/** Versions of the server name a field differently. */
export const firstField = (fields: Record<string, unknown>, ...names: string[]) => firstGiven(...names.map(name => fields[name]))

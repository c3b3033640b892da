import { firstGiven } from '@/utils/shapes'

/** The services' versions call the same thing by different names. */
export const firstField = (fields: Record<string, unknown>, ...names: string[]) => firstGiven(...names.map(name => fields[name]))

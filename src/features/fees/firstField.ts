import { firstGiven } from '@/utils/shapes'

/** The first of these fields that has a value: each version of the service calls the same thing by another name. */
export const firstField = (fields: Record<string, unknown>, ...names: string[]) => firstGiven(...names.map(name => fields[name]))

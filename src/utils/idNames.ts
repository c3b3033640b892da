const names = [
  'id', 'ids', 'status', 'state', 'type', 'used', 'year', 'quarter', 'selectedResult', 'repairProgress', 'inspectionResult', 'identity',
  'sex', 'avatar', 'reason', 'dictValue',
]
const endings = ['Id', 'Ids', 'Status', 'State', 'Type', 'Code', 'No', 'Way', 'Method', 'Rule', 'Required']

/** The fields of the service's records that name something: ids, codes, states, marks such as "isDefault". */
export const idNames = new RegExp(`^(${names.join('|')})$|(${endings.join('|')})$|^is[A-Z]`)

/**
 * For `JSON.parse`. Ids, codes and states come as numbers or as texts, as each table of the service has them: read with this
 * they are texts, so that they can be compared. What a record lacks comes as null or not at all: here it is missing.
 */
export function readField(this: unknown, name: string, value: unknown) {
  if (value === null && !Array.isArray(this)) return undefined
  if (typeof value === 'number' && idNames.test(name)) return String(value)
  if (!Array.isArray(value) || !/^ids$|Ids$/.test(name)) return value
  return value.map(entry => typeof entry === 'number' ? String(entry) : entry)
}

const names = ['id', 'ids', 'status', 'state', 'type', 'used', 'year', 'quarter', 'selectedResult', 'repairProgress']
const endings = ['Id', 'Ids', 'Status', 'State', 'Type', 'Code', 'No', 'Way', 'Method', 'Rule', 'Required']

/** The fields of the service's records that name something: ids, codes, states, marks such as "isDefault". */
export const idNames = new RegExp(`^(${names.join('|')})$|(${endings.join('|')})$|^is[A-Z]`)

/**
 * Ids, codes and states come as numbers or as texts, as each table of the service has them. Read with this they are texts,
 * so that they can be compared.
 */
export function idsAsText(name: string, value: unknown) {
  if (typeof value === 'number' && idNames.test(name)) return String(value)
  if (!Array.isArray(value) || !/^ids$|Ids$/.test(name)) return value
  return value.map(entry => typeof entry === 'number' ? String(entry) : entry)
}

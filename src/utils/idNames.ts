const names = ['id', 'ids', 'status', 'state', 'type', 'used', 'year', 'quarter', 'selectedResult', 'repairProgress']
const endings = ['Id', 'Ids', 'Status', 'State', 'Type', 'Code', 'No', 'Way', 'Method', 'Rule', 'Required']

/** The fields of the service's records that name something: ids, codes, states, marks such as "isDefault". */
export const idNames = new RegExp(`^(${names.join('|')})$|(${endings.join('|')})$|^is[A-Z]`)

const names = [
  'id', 'ids', 'status', 'state', 'type', 'used', 'year', 'quarter', 'selectedResult', 'repairProgress', 'inspectionResult', 'identity',
  'sex', 'avatar', 'reason', 'dictValue', 'name', 'label', 'title', 'content', 'description', 'remark', 'doorNumber', 'mobile',
]
const endings = [
  'Id', 'Ids', 'Status', 'State', 'Type', 'Code', 'No', 'Way', 'Method', 'Rule', 'Required', 'Name', 'Names', 'Tags', 'Answer',
]

/** The fields of the service's records that are texts even where they look like numbers: ids, states, names, marks such as "isDefault". */
export const textNames = new RegExp(`^(${names.join('|')})$|(${endings.join('|')})$|^is[A-Z]`)

/** The fields that say yes or no, whatever the service writes for it. */
const flagNames = [
  'isJoined', 'isLiked', 'isCollected', 'isFavorite', 'isLeader', 'isLocked', 'isFuture', 'isImage', 'answered', 'available',
  'captchaEnabled', 'checked', 'configured', 'disableInputText', 'enableCancel', 'enableSign', 'favorite', 'fixed', 'fullyBooked',
  'greyed', 'hasChildren', 'hot', 'locked', 'multiple', 'needOnlinePay', 'needPay', 'required', 'shouldAdd', 'show', 'skipEmpty',
  'soldOut', 'success', 'today', 'unlimitedStock', 'usable',
] as const
export const flags: ReadonlySet<string> = new Set(flagNames)

type Unnamed = 'Name this yes or no in flagNames of utils/readField.ts, so that it is read as one'

/** A record whose every yes or no is among these names: what its type calls so is read so. */
export type WithFlags<Row> = {
  [Name in keyof Row]: [boolean, NonNullable<Row[Name]>] extends [NonNullable<Row[Name]>, boolean]
    ? Name extends typeof flagNames[number] ? Row[Name] : Unnamed
    : Row[Name]
}

/** What a yes or no says that may come as a number or a text. */
export const asFlag = (value: unknown) => !/^(0|false|n|no|)$/i.test(String(value ?? ''))

/**
 * For `JSON.parse`. Ids, codes and states come as numbers or as texts, as each table of the service has them: read with this
 * they are texts, so that they can be compared. A yes or no may come as 1 or 0. What a record lacks comes as null or not at all:
 * here it is missing.
 */
export function readField(this: unknown, name: string, value: unknown) {
  if (value === null && !Array.isArray(this)) return undefined
  if (flags.has(name) && typeof value !== 'object') return asFlag(value)
  if (typeof value === 'number' && textNames.test(name)) return String(value)
  if (typeof value === 'boolean' && textNames.test(name)) return value ? '1' : '0'
  if (!Array.isArray(value) || !/^ids$|Ids$/.test(name)) return value
  return value.map(entry => typeof entry === 'number' ? String(entry) : entry)
}

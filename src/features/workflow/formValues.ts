/*
 * Turns the raw values of a form into what the page needs: addresses, numbers, icons and texts for
 * reading. showItem decides by a field's permission and value whether it appears, and
 * getFormValueText chooses the text by the field's type, with a general rule for the remaining
 * types.
 */
import { envConfig } from '@/envConfig'
import { getAppFileUrl } from '@/utils/pictures'
import { asList, asRecord, joinTexts } from '@/utils/shapes'
import { withoutLineBreak } from '@/utils/timeText'
import { fieldPerms } from './rules'

/**
 * Leading slashes are dropped, so BASE_URL itself has to end with one.
 */
export const toServerUrl = (path = '') => /^https?:/i.test(path) ? path : envConfig.BASE_URL + path.replace(/^\/+/, '')

export function parseNumber(value: unknown, precision = 0) {
  // Values that aren't texts pass through unrounded, so the number 12.7 stays 12.7.
  if (typeof value !== 'string') return value
  // Number('') would give 0 and Number('1e3') would give 1000, so the pattern rejects them first.
  if (!/^[+-]?\d+(\.\d+)?$/.test(value)) return undefined
  const number = Number(value)
  // A very long number, such as that of a bank card, stays text, because JavaScript would change its last digits.
  if (!Number.isSafeInteger(Math.trunc(number))) return value
  return precision > 0 ? Number(number.toFixed(precision)) : Math.trunc(number)
}

const fileTypes: Record<string, string[]> = {
  pdf: ['pdf'],
  img: ['bmp', 'jpg', 'png', 'tif', 'gif', 'svg', 'psd', 'webp', 'apng'],
  video: ['mp4', 'avi', 'mpeg', 'mkv', 'mov', 'rmvb', 'flv', '3gp', 'wav'],
  word: ['doc', 'docx'],
  excel: ['xls', 'xlsx'],
  ppt: ['ppt', 'pptx'],
  txt: ['txt'],
  zip: ['zip', 'rar', '7z', 'iso'],
}

export function getFileTypeIcon(fileName: unknown) {
  const ending = String(fileName).split('.').at(-1)!
  const kind = Object.keys(fileTypes).find(type => fileTypes[type].includes(ending)) ?? 'file'
  return getAppFileUrl(`wflow/image/filetype/${kind}.png`)
}

export interface FormField {
  type?: string
  /** One of `fieldPerms`. */
  perm?: string
  value?: unknown
}

/**
 * 0 and false count as values, so a read-only 0 still shows.
 */
const isEmptyValue = (value: unknown) => value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)

export const showItem = (field: FormField, value: unknown) =>
  field.perm !== fieldPerms.hidden && !(field.perm === fieldPerms.readOnly && isEmptyValue(value))

interface Named { name: string, startUser?: Named }

export function getFormValueText({ type = '', value }: FormField) {
  const items = asList<Named>(value)
  if (type === 'TableList') return items.length ? `共${items.length}项` : ''
  if (type === 'DateTimeRange') return asList<string>(value).map(withoutLineBreak).join('、')
  if (type === 'ProcessIndex') return items.map(item => [item.startUser?.name, item.name].filter(Boolean).join('-')).join('、')
  if (type === 'Location' && typeof value === 'object') {
    const { name, address } = asRecord<Record<'name' | 'address', string>>(value)
    return joinTexts(name, address && `(${address})`)
  }
  // Entries without a name, such as plain texts, are joined as they are, and ?? keeps a 0 that ||
  // would turn into an empty text.
  return Array.isArray(value) ? items.map(item => item.name ?? item).join('、') : value ?? ''
}

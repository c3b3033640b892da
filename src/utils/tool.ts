/** Small functions that many pages share. */
import { envConfig } from '@/envConfig'
import { asList, asRecord, joinTexts } from './shapes'

type Row = Record<string, unknown>

/** Hangs the items of a flat list under their parents, in place, and answers the roots. */
export function listToTree<Item extends object>(list: Item[], idKey = 'id', parentKey = 'parentId', childrenKey = 'children') {
  const rows = list as (Item & Row)[]
  const byParent = new Map<string, Item[]>()
  for (const row of rows) {
    const parent = String(row[parentKey])
    byParent.set(parent, [...(byParent.get(parent) ?? []), row])
  }
  const ids = new Set(rows.map(row => String(row[idKey])))
  const attach = (item: Item) => {
    const row = item as Row
    const children = byParent.get(String(row[idKey]))
    if (children) row[childrenKey] = children
    else delete row[childrenKey]
    children?.forEach(attach)
  }
  const roots = rows.filter(row => !ids.has(String(row[parentKey])))
  roots.forEach(attach)
  return roots as Item[]
}

/** The address of one of the app's own pictures. */
export const getImageUrl = (path: string) => path && envConfig.IMAGE_PRE_URL + path
export const getMallImageUrl = (path: string) => path && envConfig.MALL_IMAGE_PRE_URL + path

const imageEndings = ['.jpg', '.jpeg', '.png', '.gif', '.bmp', '.webp', '.svg', '.ico']
const videoEndings = ['.mp4', '.avi', '.mov', '.wmv', '.flv', '.webm', '.mkv', '.m4v']

export function getMediaType(address: unknown): 'image' | 'video' | 'unknown' {
  const text = typeof address === 'string' ? address.toLowerCase() : ''
  if (imageEndings.some(ending => text.includes(ending))) return 'image'
  return videoEndings.some(ending => text.includes(ending)) ? 'video' : 'unknown'
}

export const toServerUrl = (path = '') => /^https?:/i.test(path) ? path : envConfig.BASE_URL + path.replace(/^\/+/, '')

/** A mainland mobile number. */
export const mobilePattern = /^1[3-9]\d{9}$/
export const isMobilePhone = (text: string) => mobilePattern.test(text)

/** Hides the middle of the phone number that a text holds. */
export const maskPhone = (text?: string) => (text ?? '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')

/** Reads a text as a number of so many decimals; a text that is none gives nothing, any other value comes back. */
export function parseNumber(value: unknown, precision = 0) {
  if (typeof value !== 'string') return value
  if (!/^[+-]?\d+(\.\d+)?$/.test(value)) return undefined
  const number = Number(value)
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

export function getFileTypeIcon(fileName: string) {
  const ending = fileName.split('.').at(-1)!
  const kind = Object.keys(fileTypes).find(type => fileTypes[type].includes(ending)) ?? 'file'
  return `/wflow/image/filetype/${kind}.png`
}

export interface FormField {
  type?: string
  /** "E" editable, "R" read-only, "H" hidden. */
  perm?: string
  value?: unknown
}

/** 0 and "no" are values too. */
const isEmptyValue = (value: unknown) => value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)

export const showItem = (field: FormField, value: unknown) =>
  field.perm !== 'H' && !(field.perm === 'R' && isEmptyValue(value))

interface Named { name: string, startUser?: Named }

/** A form field's value as a person reads it. */
export function getFormValueText({ type = '', value }: FormField) {
  const items = asList<Named>(value)
  if (type === 'TableList') return items.length ? `共${items.length}项` : ''
  if (type === 'ProcessIndex') return items.map(item => [item.startUser?.name, item.name].filter(Boolean).join('-')).join('、')
  if (type === 'Location' && typeof value === 'object') {
    const { name, address } = asRecord<Record<'name' | 'address', string>>(value)
    return joinTexts(name, address && `(${address})`)
  }
  return Array.isArray(value) ? items.map(item => item.name ?? item).join('、') : value ?? ''
}

import { hasPassed } from '@/utils/dateTime'
import { isMobilePhone } from '@/utils/phoneNumber'

/** A field of a request that the phone keeps. */
export interface RequestField {
  label: string
  /** Where its value stands in the request. */
  path: string
  control?: 'text' | 'count' | 'phone' | 'long' | 'one' | 'several' | 'words' | 'time' | 'switch' | 'picker'
  placeholder?: string
  max?: number
  options?: string[]
  optional?: boolean
}

export interface FieldGroup {
  title: string
  fields: RequestField[]
}

/** What must hold of the value at a path, and what the user reads when it doesn't. */
export type Check = [path: string, message: string, isRight?: (text: string) => boolean]

type Part = Record<string, unknown>

/** The part of a request that holds a field, and the field's name there. */
export function fieldAt(request: object, path: string) {
  const names = path.split('.')
  const name = names.pop()!
  return { part: names.reduce((part, name) => part[name] as Part, request as Part), name }
}

function valueAt(request: object, path: string) {
  const { part, name } = fieldAt(request, path)
  return part[name]
}

const isFilled = (value: unknown) => Array.isArray(value) ? value.length > 0 : ![undefined, null, ''].includes(value as string)

/** Every field that must be there has something in it, if only blanks. */
export const isComplete = (request: { agreement: boolean }, groups: FieldGroup[]) => request.agreement
  && groups.flatMap(({ fields }) => fields).every(({ path, optional }) => optional || isFilled(valueAt(request, path)))

const isWrong = (request: object) => ([path, , isRight]: Check) => {
  const text = String(valueAt(request, path) ?? '')
  return isRight ? !isRight(text) : !text.trim()
}

/** The first thing that isn't right. */
export const findMistake = (request: object, checks: Check[]) => checks.find(isWrong(request))?.[1]

/** What each field says that isn't right or still empty. */
export function mistakesIn(request: object, groups: FieldGroup[], checks: Check[]): Record<string, string> {
  const missing = groups.flatMap(({ fields }) => fields).filter(({ path, optional }) => !optional && !isFilled(valueAt(request, path)))
  return Object.fromEntries([
    ...missing.map(({ path, label }) => [path, `请填写${label}`]),
    // Of several about one field the first holds.
    ...checks.filter(isWrong(request)).map(([path, message]) => [path, message]).reverse(),
  ])
}

/** A form may have stayed open since its times were chosen. */
export const timeChecks = (groups: FieldGroup[]) => groups.flatMap(({ fields }) => fields).filter(({ control }) => control === 'time')
  .map(({ path }): Check => [path, '该时间已过，请重新选择', time => !hasPassed(time)])

export const mobileCheck = (path: string, message: string): Check => [path, message, isMobilePhone]

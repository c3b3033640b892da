import { hasPassed } from '@/utils/dateTime'
import { isMobilePhone } from '@/utils/phoneNumber'

export interface RequestField {
  label: string
  /** The place of the value in the request, such as "childInfo.name". */
  path: string
  /** With "words", the user types a list with commas. */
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

/** If `isRight` is missing, only a blank value is wrong. */
export type Check = [path: string, message: string, isRight?: (text: string) => boolean]

type Part = Record<string, unknown>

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

export const isComplete = (request: { agreement: boolean }, groups: FieldGroup[]) => request.agreement
  && groups.flatMap(({ fields }) => fields).every(({ path, optional }) => optional || isFilled(valueAt(request, path)))

const isWrong = (request: object) => ([path, , isRight]: Check) => {
  const text = String(valueAt(request, path) ?? '')
  return isRight ? !isRight(text) : !text.trim()
}

export const findMistake = (request: object, checks: Check[]) => checks.find(isWrong(request))?.[1]

/** Returns the messages about wrong fields. The keys are the paths of the fields. */
export function mistakesIn(request: object, groups: FieldGroup[], checks: Check[]): Record<string, string> {
  const missing = groups.flatMap(({ fields }) => fields).filter(({ path, optional }) => !optional && !isFilled(valueAt(request, path)))
  return Object.fromEntries([
    ...missing.map(({ path, label }) => [path, `请填写${label}`]),
    // The order is reversed, because `fromEntries` keeps the final message of a field, and the user should see the first.
    ...checks.filter(isWrong(request)).map(([path, message]) => [path, message]).reverse(),
  ])
}

export const timeChecks = (groups: FieldGroup[]) => groups.flatMap(({ fields }) => fields).filter(({ control }) => control === 'time')
  .map(({ path }): Check => [path, '该时间已过，请重新选择', time => !hasPassed(time)])

export const mobileCheck = (path: string, message: string): Check => [path, message, isMobilePhone]

import { hasPassed } from '@/utils/dateTime'
import { isMobilePhone } from '@/utils/phoneNumber'

/** A field in the form of a request. The request is stored only on this phone. */
export interface RequestField {
  label: string
  /** The place of the value in the request, such as "childInfo.name". */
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

/** Checks the value at a path. `message` is shown if the value is wrong. Without `isRight`, any value is right that isn't blank. */
export type Check = [path: string, message: string, isRight?: (text: string) => boolean]

type Part = Record<string, unknown>

/** Returns the part of the request that holds the field, and the name of the field in it. */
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

/**
 * Returns whether the user has agreed to the terms and all required fields are filled in. A field with only blanks counts as filled in
 * here.
 */
export const isComplete = (request: { agreement: boolean }, groups: FieldGroup[]) => request.agreement
  && groups.flatMap(({ fields }) => fields).every(({ path, optional }) => optional || isFilled(valueAt(request, path)))

const isWrong = (request: object) => ([path, , isRight]: Check) => {
  const text = String(valueAt(request, path) ?? '')
  return isRight ? !isRight(text) : !text.trim()
}

/** Returns the message for the first mistake. */
export const findMistake = (request: object, checks: Check[]) => checks.find(isWrong(request))?.[1]

/** Returns a message for each field that is empty or wrong. */
export function mistakesIn(request: object, groups: FieldGroup[], checks: Check[]): Record<string, string> {
  const missing = groups.flatMap(({ fields }) => fields).filter(({ path, optional }) => !optional && !isFilled(valueAt(request, path)))
  return Object.fromEntries([
    ...missing.map(({ path, label }) => [path, `请填写${label}`]),
    // The list is reversed so that the first message of a field wins if it has several mistakes.
    ...checks.filter(isWrong(request)).map(([path, message]) => [path, message]).reverse(),
  ])
}

/** Checks that no time in the form has passed since the user chose it. */
export const timeChecks = (groups: FieldGroup[]) => groups.flatMap(({ fields }) => fields).filter(({ control }) => control === 'time')
  .map(({ path }): Check => [path, '该时间已过，请重新选择', time => !hasPassed(time)])

export const mobileCheck = (path: string, message: string): Check => [path, message, isMobilePhone]

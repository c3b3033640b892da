import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import { asList } from '@/utils/shapes'

/** The props that all inputs share. Each input gets its value through `defineModel`. */
export interface FieldInputs<Settings = object> {
  formProps: Partial<Settings> & { placeholder?: string }
  readonly?: boolean
  formData?: FormRecord
  /** The number of the table row that contains the field, counted from 1. It is 0 outside a table. */
  index?: number
}

export interface FieldOption { name: string, value: unknown }
/** More options would freeze the page. */
const mostOptions = 5000

export const toOptions = (entries: unknown) => asList<string | Partial<FieldOption>>(entries)
  .map(entry => typeof entry === 'object' ? entry : { name: entry, value: entry })
  .map(({ name, value }) => ({ name: name ?? value, value: value ?? name }) as FieldOption)
  .filter(({ name }) => name !== undefined && name !== null)
  .slice(0, mostOptions)

const placeKey: InjectionKey<() => string> = Symbol('fieldPlace')

/** Returns a text that identifies a field in its form, including the row if the field is in a table. */
export const useFieldPlace = () => inject(placeKey, () => '')

export function provideFieldPlace(place: () => string) {
  const outerPlace = useFieldPlace()
  provide(placeKey, () => `${outerPlace()}/${place()}`)
}

type Check = () => Promise<boolean> | boolean
const checkKey: InjectionKey<ShallowRef<Check | undefined>> = Symbol('fieldCheck')

/** Lets the input of a table add a check, which returns whether all fields in the table are complete. */
export const useFieldCheck = (check: Check) => void (inject(checkKey)!.value = check)

export function provideFieldCheck() {
  const check = shallowRef<Check>()
  provide(checkKey, check)
  return check
}

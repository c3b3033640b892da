import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import { asList } from '@/utils/shapes'

/**
 * The props of all types of fields. The value of the field is bound with `defineModel`. An empty field is `undefined` or `null`. The form
 * shows the label and checks the value.
 */
export interface FieldInputs<Settings = object> {
  /** The settings from the form's definition. Each of them may be missing. */
  formProps: Partial<Settings> & { placeholder?: string }
  readonly?: boolean
  /** The record of the whole form. */
  formData?: FormRecord
  /** The row of the table that the field is in, from 1. It is 0 outside a table. */
  index?: number
}

/** An option: the user reads its name, the form stores its value. */
export interface FieldOption { name: string, value: unknown }
/** The page shows at most this many options, because more would freeze it. */
const mostOptions = 5000

/** Makes options from records or from texts. A text is both name and value. */
export const toOptions = (entries: unknown) => asList<string | Partial<FieldOption>>(entries)
  .map(entry => typeof entry === 'object' ? entry : { name: entry, value: entry })
  .map(({ name, value }) => ({ name: name ?? value, value: value ?? name }) as FieldOption)
  .filter(({ name }) => name !== undefined && name !== null)
  .slice(0, mostOptions)

const placeKey: InjectionKey<() => string> = Symbol('fieldPlace')

/** Returns a text that identifies a field in its form. The same field in another row of a table has another text. */
export const useFieldPlace = () => inject(placeKey, () => '')

export function provideFieldPlace(own: () => string) {
  const around = useFieldPlace()
  provide(placeKey, () => `${around()}/${own()}`)
}

type Check = () => Promise<boolean> | boolean
const checkKey: InjectionKey<ShallowRef<Check | undefined>> = Symbol('fieldCheck')

/** A field that contains other fields calls this. `check` returns whether those are complete. The form calls `check` before it is sent. */
export const useFieldCheck = (check: Check) => void (inject(checkKey)!.value = check)

/** Returns the function that the field inside has passed to `useFieldCheck`. */
export function provideFieldCheck() {
  const check = shallowRef<Check>()
  provide(checkKey, check)
  return check
}

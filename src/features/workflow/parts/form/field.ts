import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import type { FormRecord } from '@/features/workflow/api/wflowForm'
import { asList } from '@/utils/shapes'

/**
 * What every kind of field takes. It is bound to its value by `defineModel`; nothing, or `null` in a new row of a table, is
 * an empty one. It neither draws its label nor judges its value: the form does both.
 */
export interface FieldInputs<Settings = object> {
  /** What the form's definition sets for it; none of it is sure to be there. */
  formProps: Partial<Settings> & { placeholder?: string }
  readonly?: boolean
  /** The record of the whole form, for what is computed from it. */
  formData?: FormRecord
  /** Its row in a table, from 1; 0 outside of one. */
  index?: number
}

/** What a choice shows, and what it stores. */
export interface FieldOption { name: string, value: unknown }
/** Nobody scrolls through more, and a page that shows them all stands still. */
const mostOptions = 5000

/** Texts are their own names. */
export const toOptions = (entries: unknown) => asList<string | Partial<FieldOption>>(entries)
  .map(entry => typeof entry === 'object' ? entry : { name: entry, value: entry })
  .map(({ name, value }) => ({ name: name ?? value, value: value ?? name }) as FieldOption)
  .filter(({ name }) => name !== undefined && name !== null)
  .slice(0, mostOptions)

const placeKey: InjectionKey<() => string> = Symbol('fieldPlace')

/** Where a field stands in its form, the row of a table included: no other one stands there. */
export const useFieldPlace = () => inject(placeKey, () => '')

export function provideFieldPlace(own: () => string) {
  const around = useFieldPlace()
  provide(placeKey, () => `${around()}/${own()}`)
}

type Check = () => Promise<boolean> | boolean
const checkKey: InjectionKey<ShallowRef<Check | undefined>> = Symbol('fieldCheck')

/** For a field that holds fields of its own: before the form is sent it says whether they are complete. */
export const useFieldCheck = (check: Check) => void (inject(checkKey)!.value = check)

/** The form's side of it. */
export function provideFieldCheck() {
  const check = shallowRef<Check>()
  provide(checkKey, check)
  return check
}

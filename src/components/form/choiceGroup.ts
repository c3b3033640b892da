import type { InjectionKey } from 'vue'

/** What a group of chips lets its options know. */
export interface ChoiceGroup<Value, Change = Value> {
  readonly modelValue: Value
  readonly disabled: boolean
  updateValue: (value: Change) => void
}

export type Choice = string | number | boolean
export const radioGroup: InjectionKey<ChoiceGroup<Choice>> = Symbol('radioGroup')
export const checkboxGroup: InjectionKey<ChoiceGroup<string[]>> = Symbol('checkboxGroup')

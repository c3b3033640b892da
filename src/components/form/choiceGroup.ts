/*
 * Defines what a group of chips shares with its items through Vue's injection: the chosen value,
 * whether it is disabled, and a function to change the choice.
 */
import type { InjectionKey } from 'vue'
import type { DictItem } from '@/api/dictionary'

interface ChoiceGroup<Value> {
  readonly modelValue: Value
  readonly disabled: boolean
  updateValue: (value: Value) => void
}

export type Chip = Pick<DictItem, 'dictValue' | 'dictLabel'>
export type Choice = string | number | boolean
export const radioGroup: InjectionKey<ChoiceGroup<Choice>> = Symbol('radioGroup')
export const checkboxGroup: InjectionKey<ChoiceGroup<string[]>> = Symbol('checkboxGroup')

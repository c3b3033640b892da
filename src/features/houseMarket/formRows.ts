import type { FieldRule } from 'vant'
import { isNumber, notNegative, required, wholeNumber } from '@/utils/rules'
import type { ListingDraft } from './api/housingListing'

interface FormInput {
  field: keyof ListingDraft
  unit?: string
  isNumber?: boolean
  rules?: FieldRule[]
}

/** A row of the form: one or two inputs, or one of three special fields. */
export type FormRow = 'place' | 'choice' | 'pictures' | { label: string, inputs: FormInput[] }

/** The area and the community. */
export const place = 'place'
/** The trait of the family, such as the lease term. */
export const choice = 'choice'

export const text = (label: string, field: keyof ListingDraft, { optional = false } = {}): FormRow =>
  ({ label, inputs: [{ field, rules: optional ? [] : [required(`请输入${label}`)] }] })

/** The number may be below 0, such as a floor under the ground. */
export const number = (label: string, field: keyof ListingDraft): FormRow =>
  ({ label, inputs: [{ field, isNumber: true, rules: [required(`请输入${label}`), isNumber(`请输入${label}`)] }] })

export const amount = (label: string, field: keyof ListingDraft, unit: string): FormRow => ({
  label,
  inputs: [{ field, unit, isNumber: true, rules: [required(`请输入${label}`), isNumber(`请输入${label}`), notNegative(`请输入正确的${label}`)] }],
})

export const count = (field: keyof ListingDraft, unit: string): FormInput => ({
  field, unit, isNumber: true, rules: [required(`请输入${unit}`), wholeNumber(`请输入${unit}`), notNegative(`请输入正确的${unit}`)],
})
export const together = (label: string, ...inputs: FormInput[]): FormRow => ({ label, inputs })

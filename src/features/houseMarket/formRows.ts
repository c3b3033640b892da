/*
 * Builds the rows of the listing forms. A row is either a marker, such as `place`, or a label with
 * its inputs and their vant rules, whose messages are made from the label or the unit.
 */
import type { FieldRule } from 'vant'
import { isNumber, notNegative, required, wholeNumber } from '@/utils/rules'
import type { ListingDraft } from './api/housingListing'

interface FormInput {
  field: keyof ListingDraft
  unit?: string
  /**
   * `toRecord` rewrites these fields as plain numbers: "1500.0" becomes "1500".
   */
  isNumber?: boolean
  rules?: FieldRule[]
}

export type FormRow = 'place' | 'choice' | 'pictures' | { label: string, inputs: FormInput[] }

export const place = 'place'
/** The row for the lease term or the age of the home. */
export const choice = 'choice'

export const text = (label: string, field: keyof ListingDraft, { optional = false } = {}): FormRow =>
  ({ label, inputs: [{ field, rules: optional ? [] : [required(`请输入${label}`)] }] })

/** The number may be negative, such as the floor of a basement. */
export const number = (label: string, field: keyof ListingDraft): FormRow =>
  ({ label, inputs: [{ field, isNumber: true, rules: [required(`请输入${label}`), isNumber(`请输入${label}`)] }] })

export const amount = (label: string, field: keyof ListingDraft, unit: string): FormRow => ({
  label,
  inputs: [{ field, unit, isNumber: true, rules: [required(`请输入${label}`), isNumber(`请输入${label}`), notNegative(`请输入正确的${label}`)] }],
})

/**
 * This returns an input and not a row, so that `together` can put two under one label. Its
 * messages name the unit, as in "请输入室", because the label covers both.
 */
export const count = (field: keyof ListingDraft, unit: string): FormInput => ({
  field, unit, isNumber: true, rules: [required(`请输入${unit}`), wholeNumber(`请输入${unit}`), notNegative(`请输入正确的${unit}`)],
})
export const together = (label: string, ...inputs: FormInput[]): FormRow => ({ label, inputs })

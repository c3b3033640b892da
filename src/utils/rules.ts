/** Rules for the fields of forms. */
import type { FieldRule } from 'vant'
import { plateNumberPattern } from './plateNumber'
import { mobilePattern } from './tool'

const isFilled = (value: unknown) => Array.isArray(value) ? value.length > 0 : String(value ?? '').trim() !== ''

/** Nothing but blanks is nothing. */
export const required = (message: string): FieldRule => ({ required: true, message, validator: isFilled })

/** An empty field passes: whether it must be filled is a rule of its own. */
const matches = (pattern: RegExp) => (message: string): FieldRule =>
  ({ message, validator: value => !isFilled(value) || pattern.test(String(value)) })

export const mobile = matches(mobilePattern)

export const email = matches(/^[^\s@]+@[^\s@]+\.[^\s@]+$/)

export const plateNumber = matches(plateNumberPattern)

/** Yuan, with no more than two decimals. */
export const price = matches(/^(0|[1-9]\d*)(\.\d{1,2})?$/)

/*
 * Builds validation rules for the fields of Vant forms. `fits` turns a test into a function that
 * takes an error message and gives a rule, and `matches` does the same for a pattern. Most of the
 * exported rules still need their message, while `notPassed` already has one and is used as it is.
 */
import type { FieldRule } from 'vant'
import { hasPassed } from './dateTime'
import { isIdCardNumber } from './idCard'
import { mobilePattern } from './phoneNumber'
import { plateNumberPattern } from './plateNumber'

/**
 * 0 and false count as filled, while blank texts and empty lists don't.
 */
export const isFilled = (value: unknown) => Array.isArray(value) ? value.length > 0 : String(value ?? '').trim() !== ''

export const required = <Value>(message: string, isGiven: (value: Value) => boolean = isFilled): FieldRule =>
  ({ required: true, message, validator: isGiven })

/** An empty field is valid, unless the field has the rule `required` as well. */
const fits = (isRight: (text: string) => boolean) => (message: string): FieldRule =>
  ({ message, trigger: 'onBlur', validator: value => !isFilled(value) || isRight(String(value)) })
const matches = (pattern: RegExp) => fits(text => pattern.test(text))

export const mobile = matches(mobilePattern)

export const email = matches(/^[^\s@]+@[^\s@]+\.[^\s@]+$/)

export const idCard = fits(isIdCardNumber)

export const plateNumber = matches(plateNumberPattern)

export const price = matches(/^(0|[1-9]\d*)(\.\d{1,2})?$/)

export const isNumber = fits(text => Number.isFinite(Number(text)))
export const wholeNumber = fits(text => Number.isInteger(Number(text)))
export const notNegative = fits(text => Number(text) >= 0)

export const notPassed = fits(time => !hasPassed(time))('该时间已过，请重新选择')

/*
 * Decides whether a form's condition is true for a record. `isConditionTrue` walks through the
 * tree of groups and gives each single condition to `compares`, which finds a table by the type of
 * the field and in it a comparison by its code. The comparisons are put together from small
 * functions that first turn both sides into numbers, moments or ids. An unknown type or code makes
 * the condition false.
 */
import dayjs from '../../platform/dayjs.ts'
import type { FormRecord, WflowCondition, WflowConditionGroup } from './api/wflowForm'
import { getOwnValue } from '../../utils/shapes.ts'

type Compare = (value: unknown, operand: unknown) => boolean
type Table = Record<string, Compare>

const isList = Array.isArray
const isNone = (value: unknown) => value === undefined || value === null
const isFilledList = (value: unknown): value is unknown[] => isList(value) && value.length > 0
const single = (operand: unknown): unknown => isList(operand) ? operand[0] : operand
const not = (compare: Compare): Compare => (value, operand) => !compare(value, operand)

/** 5 and "5" count as the same, and so do two missing values. */
export function isSame(one: unknown, other: unknown): boolean {
  if (isNone(one) || isNone(other)) return isNone(one) && isNone(other)
  // Lists and objects are compared as JSON text, so the order of entries and keys matters.
  if (typeof one === 'object' && typeof other === 'object') return JSON.stringify(one) === JSON.stringify(other)
  if (typeof one === typeof other) return one === other
  const [text, number] = typeof one === 'string' ? [one, other] : [other, one]
  // Blank text is ruled out because `Number('')` is 0, which would make an empty field the same as
  // 0.
  return typeof text === 'string' && typeof number === 'number' && text.trim() !== '' && Number(text) === number
}

const equals: Compare = (value, operand) => isSame(value, single(operand))
/** In a list, 5 and "5" differ. */
const isAmong: Compare = (value, operand) => {
  // A missing value is in no list, so "NIN", the plain opposite, is true for it.
  if (isNone(value)) return false
  // If the operand is a text, a part of it is enough: "12" is among "A123".
  return isList(operand)
    ? operand.some(entry => typeof entry === typeof value && isSame(entry, value))
    : typeof operand === 'string' && operand.includes(String(value))
}
/**
 * Both lists must have entries, since `every` would be true for an empty operand.
 */
const hasAll: Compare = (value, operand) =>
  isFilledList(value) && isFilledList(operand) && operand.every(entry => value.some(chosen => isSame(chosen, entry)))
/** For a field that was never filled in, `has` and its opposite are both false. */
const lacks = (has: Compare): Compare => (value, operand) => (isList(value) || !isFilledList(operand)) && !has(value, operand)

/** An emptied field is `null` and gives 0, but a field that was never filled in gives NaN. */
const numberOf = (value: unknown) =>
  value === null ? 0 : typeof value === 'number' || typeof value === 'string' ? Number(value) : NaN
/**
 * An empty text, 0 or an unreadable time gives NaN, and comparing with NaN by `<=` or `>=` is
 * false.
 */
const instantOf = (value: unknown) => ['string', 'number'].includes(typeof value) && value ? dayjs(String(value)).valueOf() : NaN

const comparingAs = (read: (value: unknown) => number) => ({
  against: (isTrue: (value: number, operand: number) => boolean): Compare => (value, operand) =>
    isTrue(read(value), read(single(operand))),
  // The operand needs two entries, the lower limit first. For [1, 5] and the value 5, "IN_EQ" is
  // true and "IN_NEQ" false.
  between: (isTrue: (value: number, from: number, to: number) => boolean): Compare => (value, operand) =>
    isList(operand) && operand.length > 1 && isTrue(read(value), read(operand[0]), read(operand[1])),
})
const numbers = comparingAs(numberOf)
const moments = comparingAs(instantOf)

/**
 * Only the ids count, so a person whose name has changed since is still the same.
 */
const idsOf = (value: unknown) => isList(value) ? value.map(entry => (entry as { id?: unknown } | null)?.id) : value
const byId = (compare: Compare): Compare => (value, operand) => compare(idsOf(value), idsOf(operand))

const isInSpan: Compare = (value, operand) => {
  // Without a list, `start` and `end` stay undefined, which makes the comparison below false.
  const [start, end] = isList(value) ? value.map(instantOf) : []
  const moment = instantOf(single(operand))
  return start <= moment && moment <= end
}

const text: Table = { EQ: equals, NEQ: not(equals), IN: isAmong, NIN: not(isAmong), LIKE: isAmong }

const texts: Table = { HS: hasAll, NHS: lacks(hasAll) }

const number: Table = {
  GT: numbers.against((value, operand) => value > operand),
  LT: numbers.against((value, operand) => value < operand),
  GT_EQ: numbers.against((value, operand) => value >= operand),
  LT_EQ: numbers.against((value, operand) => value <= operand),
  EQ: equals,
  NEQ: not(equals),
  IN_EQ: numbers.between((value, from, to) => from <= value && value <= to),
  IN_NEQ: numbers.between((value, from, to) => from < value && value < to),
  IN: isAmong,
  NIN: not(isAmong),
}

/**
 * "EQ" and "NEQ" look only at the first entry, and both are false if either side is empty. "IN"
 * swaps the sides: if 1 and 2 are chosen and the operand is 1, 2, 3, "IN" is true but "HS" is
 * false.
 */
const people: Table = {
  EQ: byId((value, operand) => isFilledList(value) && isFilledList(operand) && isSame(value[0], operand[0])),
  NEQ: byId((value, operand) => isFilledList(value) && isFilledList(operand) && !isSame(value[0], operand[0])),
  IN: byId((value, operand) => hasAll(operand, value)),
  HS: byId(hasAll),
  NHS: byId(lacks(hasAll)),
}

/** With times, "LT" and "GT" are also true if both times are the same. */
const moment: Table = {
  LT: moments.against((value, operand) => value <= operand),
  GT: moments.against((value, operand) => value >= operand),
  IN: moments.between((value, from, to) => from <= value && value <= to),
}

/**
 * "NHS" needs a list with two entries, so a span that was never filled in meets neither condition.
 */
const span: Table = { HS: isInSpan, NHS: (value, operand) => isList(value) && value.length > 1 && !isInSpan(value, operand) }

const tables: Record<string, Table> = {
  TextInput: text, TextareaInput: text, SelectInput: text, Location: text, Provinces: text,
  MultipleSelect: texts,
  AmountInput: number, NumberInput: number, Score: number, CalcFormula: number,
  UserPicker: people, DeptPicker: people,
  DateTime: moment,
  DateTimeRange: span,
}

function compares({ field, fieldType, compare, fixed, compareVal }: WflowCondition, record: FormRecord) {
  // `Object.hasOwn` keeps inherited names such as "constructor" from being taken for a table or a
  // comparison.
  const table = Object.hasOwn(tables, fieldType) ? tables[fieldType] : {}
  // If not fixed, the operand is another field's value: with `compareVal` ["limit"], it is what
  // the record holds under "limit".
  const operand = fixed ? compareVal : getOwnValue(record, String(single(compareVal)))
  return Object.hasOwn(table, compare) && table[compare](getOwnValue(record, field), operand)
}

export function isConditionTrue({ logic, children, condition }: WflowConditionGroup, record: FormRecord): boolean {
  // A group without children depends on its own condition and is false if it has none, even with
  // `logic` true, where `every` would accept an empty list.
  if (!children?.length) return Boolean(condition) && compares(condition!, record)
  return logic ? children.every(child => isConditionTrue(child, record)) : children.some(child => isConditionTrue(child, record))
}

/*
 * Looks through the nested items of a form, with each SpanLayout replaced by the items it holds.
 * The other functions build on that flat list: they look items up by id, turn number texts into
 * numbers, and check whether an item can be changed or a form is complete. For a table, the
 * columns act as the items and each row as the record.
 */
import { isFilled } from '@/utils/rules'
import { asList, getOwnValue } from '@/utils/shapes'
import type { FormRecord, WflowFormItem } from './api/wflowForm'
import { showItem } from './formValues'
import { fieldPerms, mustBeFilled } from './rules'

export const flattenItems = (items: unknown): WflowFormItem[] =>
  asList<WflowFormItem>(items).flatMap(item => item.name === 'SpanLayout' ? flattenItems(item.props?.items) : [item])

/** The map also has the columns of tables, because rules can use columns. */
export const mapItems = (items: unknown): Map<string, WflowFormItem> =>
  new Map(flattenItems(items).flatMap(item =>
    [[String(item.id), item] as const, ...item.name === 'TableList' ? mapItems(item.props?.columns) : []]))

const numeric = ['AmountInput', 'NumberInput', 'Score', 'CalcFormula']
/** Turns texts such as "1" into numbers, because a script that adds the texts "1" and "2" would get "12". */
export const withNumbers = (items: unknown, record: FormRecord): FormRecord => ({
  ...record,
  ...Object.fromEntries(flattenItems(items).flatMap(({ id, name, props }): [string, unknown][] => {
    const value = getOwnValue(record, id)
    if (name === 'TableList' && Array.isArray(value)) return [[id, asList<FormRecord>(value).map(row => withNumbers(props?.columns, row))]]
    if (!numeric.includes(name) || typeof value !== 'string') return []
    // Number('') is 0, so without this an empty field would count as zero.
    if (!value.trim()) return [[id, null]]
    return Number.isNaN(Number(value)) ? [] : [[id, Number(value)]]
  })),
})

/**
 * One editable column is enough to make its table changeable.
 */
export const canChange = (item: WflowFormItem) => [...mapItems([item]).values()].some(({ perm }) => perm === fieldPerms.editable)

export const isComplete = (items: unknown, record: FormRecord): boolean => flattenItems(items).every((item) => {
  const value = getOwnValue(record, item.id)
  // Hidden items and empty read-only ones pass, even if they must be filled.
  if (!showItem(item, value)) return true
  const isMissing = mustBeFilled(item) && !isFilled(value)
  return !isMissing && (item.name !== 'TableList' || asList<FormRecord>(value).every(row => isComplete(item.props?.columns, row)))
})

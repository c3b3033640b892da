import { isFilled } from '@/utils/rules'
import { asList, getOwnValue } from '@/utils/shapes'
import type { FormRecord, WflowFormItem } from './api/wflowForm'
import { showItem } from './formValues'
import { mustBeFilled } from './rules'

/** Lists the fields of a form in the order of the page, with those inside layouts. */
export const flattenItems = (items: unknown): WflowFormItem[] =>
  asList<WflowFormItem>(items).flatMap(item => item.name === 'SpanLayout' ? flattenItems(item.props?.items) : [item])

/** Returns all fields of a form by their ids, with the columns of tables, because rules can use columns. */
export const mapItems = (items: unknown): Map<string, WflowFormItem> =>
  new Map(flattenItems(items).flatMap(item =>
    [[String(item.id), item] as const, ...item.name === 'TableList' ? mapItems(item.props?.columns) : []]))

const numeric = ['AmountInput', 'NumberInput', 'Score', 'CalcFormula']
/** Turns the texts in number fields into numbers, because a script that adds "1" and "2" would get "12". */
export const withNumbers = (items: unknown, record: FormRecord): FormRecord => ({
  ...record,
  ...Object.fromEntries(flattenItems(items).flatMap(({ id, name, props }): [string, unknown][] => {
    const value = getOwnValue(record, id)
    if (name === 'TableList' && Array.isArray(value)) return [[id, asList<FormRecord>(value).map(row => withNumbers(props?.columns, row))]]
    if (!numeric.includes(name) || typeof value !== 'string') return []
    if (!value.trim()) return [[id, null]]
    return Number.isNaN(Number(value)) ? [] : [[id, Number(value)]]
  })),
})

/** Returns whether the user may change the field, or at least one of its columns. */
export const canChange = (item: WflowFormItem) => [...mapItems([item]).values()].some(({ perm }) => perm === 'E')

/** Returns whether all required fields that the page shows are filled in, with those in tables. */
export const isComplete = (items: unknown, record: FormRecord): boolean => flattenItems(items).every((item) => {
  const value = getOwnValue(record, item.id)
  if (!showItem(item, value)) return true
  const isMissing = mustBeFilled(item) && !isFilled(value)
  return !isMissing && (item.name !== 'TableList' || asList<FormRecord>(value).every(row => isComplete(item.props?.columns, row)))
})

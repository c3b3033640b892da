import { isFilled } from '@/utils/rules'
import { asList, valueIn } from '@/utils/shapes'
import type { FormRecord, WflowFormItem } from './api/wflowForm'
import { showItem } from './formValues'
import { mustBeFilled } from './rules'

/** A form's fields in the order in which they are drawn; those that only lay out others give way to these. */
export const flattenItems = (items: unknown): WflowFormItem[] =>
  asList<WflowFormItem>(items).flatMap(item => item.name === 'SpanLayout' ? flattenItems(item.props?.items) : [item])

/** All that the rules can name, by id: the columns of a table too. */
export const mapItems = (items: unknown): Map<string, WflowFormItem> =>
  new Map(flattenItems(items).flatMap(item =>
    [[String(item.id), item] as const, ...item.name === 'TableList' ? mapItems(item.props?.columns) : []]))

const numeric = ['AmountInput', 'NumberInput', 'Score', 'CalcFormula']
/** A record to reckon with: a number that has come as a text would be written behind another one, not added to it. */
export const withNumbers = (items: unknown, record: FormRecord): FormRecord => ({
  ...record,
  ...Object.fromEntries(flattenItems(items).flatMap(({ id, name, props }): [string, unknown][] => {
    const value = valueIn(record, id)
    if (name === 'TableList' && Array.isArray(value)) return [[id, asList<FormRecord>(value).map(row => withNumbers(props?.columns, row))]]
    if (!numeric.includes(name) || typeof value !== 'string') return []
    return value.trim() ? Number.isNaN(Number(value)) ? [] : [[id, Number(value)]] : [[id, null]]
  })),
})

/** Whether somebody may change a field, or at least a column of it. */
export const canChange = (item: WflowFormItem) => [...mapItems([item]).values()].some(({ perm }) => perm === 'E')

/** Whether a record holds all that the fields in sight ask for, down to the rows of its tables. */
export const isComplete = (items: unknown, record: FormRecord): boolean => flattenItems(items).every((item) => {
  const value = valueIn(record, item.id)
  if (!showItem(item, value)) return true
  const isMissing = mustBeFilled(item) && !isFilled(value)
  return !isMissing && (item.name !== 'TableList' || asList<FormRecord>(value).every(row => isComplete(item.props?.columns, row)))
})

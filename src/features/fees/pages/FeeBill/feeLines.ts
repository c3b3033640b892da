/*
 * Brings the fee lines of a bill into one shape, categories with items, whatever field names the
 * server uses. `categoriesOf` keeps categories that arrive grouped and leaves flat lines to
 * `groupLines`. Both ways end in `toItems`, which gives an empty list for anything but an array.
 */
import type { PropertyBillDetail } from '@/features/fees/api/propertyFee'
import { firstField } from '@/features/fees/firstField'
import { firstGiven } from '@/utils/shapes'

interface PropertyBillItem {
  detailId: string
  sourceItemName: string
  amount: number
  discountAmount: number
  payableAmount: number
}

interface PropertyBillCategory {
  categoryId: unknown
  categoryName: string
  items: PropertyBillItem[]
}

type Fields = Record<string, unknown>
const defaultName = '费用明细'

/**
 * The line's own fields are spread first so that the converted ones override them. Each amount can
 * stand in for the other: a line with only `payableAmount` 80 gets 80 for both. A missing id
 * becomes the position within its category, from 1.
 */
const toItem = (line: Fields, index: number): PropertyBillItem => ({
  ...line,
  detailId: String(firstField(line, 'detailId', 'id') ?? index + 1),
  sourceItemName: String(firstField(line, 'sourceItemName', 'itemName', 'feeItemName', 'name') ?? ''),
  amount: Number(firstField(line, 'amount', 'receivableAmount', 'totalAmount', 'payableAmount') ?? 0),
  discountAmount: Number(firstField(line, 'discountAmount', 'discount') ?? 0),
  payableAmount: Number(firstField(line, 'payableAmount', 'amount', 'receivableAmount', 'totalAmount') ?? 0),
})

const toItems = (lines: unknown) => Array.isArray(lines) ? (lines as Fields[]).map(toItem) : []

function groupLines(lines: Fields[]) {
  const categories = new Map<string, PropertyBillCategory & { lines: Fields[] }>()
  for (const line of lines) {
    const categoryId = firstField(line, 'categoryId', 'feeCategoryId') ?? 0
    const categoryName = String(firstField(line, 'categoryName', 'feeCategoryName', 'category') ?? defaultName)
    // Lines belong together only if both id and name match. JSON keeps the two parts apart, and
    // also the number 1 from the text "1".
    const key = JSON.stringify([categoryId, categoryName])
    if (!categories.has(key)) categories.set(key, { categoryId, categoryName, items: [], lines: [] })
    categories.get(key)!.lines.push(line)
  }
  // The map keeps the order in which categories first appeared. The raw `lines` are dropped from
  // the result.
  return [...categories.values()].map(({ lines, ...category }): PropertyBillCategory => ({ ...category, items: toItems(lines) }))
}

/** Some servers have already grouped the lines. */
export function categoriesOf({ details, detailList, billDetails }: PropertyBillDetail): PropertyBillCategory[] {
  const lines = firstGiven(details, detailList, billDetails)
  if (!Array.isArray(lines)) return []
  // A single entry with an `items` array makes the whole list count as grouped.
  if (!lines.some(({ items }) => Array.isArray(items))) return groupLines(lines)
  return lines.map((category, index) => ({
    categoryId: firstField(category, 'categoryId', 'id') ?? index + 1,
    categoryName: String(firstField(category, 'categoryName', 'name') ?? defaultName),
    items: toItems(category.items),
  }))
}

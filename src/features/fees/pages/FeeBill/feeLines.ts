import type { PropertyBillDetail } from '@/features/fees/api/propertyFee'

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
const isPresent = (value: unknown) => value !== undefined && value !== null
/** The servers' versions call the same thing by different names. */
const first = (fields: Fields, names: string[], otherwise?: unknown) => names.map(name => fields[name]).find(isPresent) ?? otherwise
const otherName = '费用明细'

const toItem = (line: Fields, index: number): PropertyBillItem => ({
  ...line,
  detailId: String(first(line, ['detailId', 'id'], index + 1)),
  sourceItemName: String(first(line, ['sourceItemName', 'itemName', 'feeItemName', 'name'], '')),
  amount: Number(first(line, ['amount', 'receivableAmount', 'totalAmount', 'payableAmount'], 0)),
  discountAmount: Number(first(line, ['discountAmount', 'discount'], 0)),
  payableAmount: Number(first(line, ['payableAmount', 'amount', 'receivableAmount', 'totalAmount'], 0)),
})

const toItems = (lines: unknown) => Array.isArray(lines) ? (lines as Fields[]).map(toItem) : []

function groupLines(lines: Fields[]) {
  const categories = new Map<string, PropertyBillCategory & { lines: Fields[] }>()
  for (const line of lines) {
    const categoryId = first(line, ['categoryId', 'feeCategoryId'], 0)
    const categoryName = String(first(line, ['categoryName', 'feeCategoryName', 'category'], otherName))
    const key = JSON.stringify([categoryId, categoryName])
    if (!categories.has(key)) categories.set(key, { categoryId, categoryName, items: [], lines: [] })
    categories.get(key)!.lines.push(line)
  }
  return [...categories.values()].map(({ lines, ...category }): PropertyBillCategory => ({ ...category, items: toItems(lines) }))
}

/** The fee lines of a bill by category, whether the server has grouped them or not. */
export function categoriesOf({ details, detailList, billDetails }: PropertyBillDetail): PropertyBillCategory[] {
  const lines = [details, detailList, billDetails].find(isPresent)
  if (!Array.isArray(lines)) return []
  if (!lines.some(({ items }) => Array.isArray(items))) return groupLines(lines)
  return lines.map((category, index) => ({
    categoryId: first(category, ['categoryId', 'id'], index + 1),
    categoryName: String(first(category, ['categoryName', 'name'], otherName)),
    items: toItems(category.items),
  }))
}

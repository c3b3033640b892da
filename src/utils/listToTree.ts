/**
 * Groups the items by parent, then hangs the groups on their parents from the roots down. Ids are
 * compared as texts, so 1 and "1" match. An item is a root if its parent isn't in the list, and
 * old lists of children are replaced or deleted.
 */
type Row = Record<string, unknown>

/** The items themselves change, because each parent gets a list of its children. */
export function listToTree<Item extends object>(list: Item[], idKey = 'id', parentKey = 'parentId', childrenKey = 'children') {
  const rows = list as (Item & Row)[]
  const byParent = new Map<string, Item[]>()
  for (const row of rows) {
    const parent = String(row[parentKey])
    byParent.set(parent, [...(byParent.get(parent) ?? []), row])
  }
  const ids = new Set(rows.map(row => String(row[idKey])))
  const attach = (item: Item) => {
    const row = item as Row
    const children = byParent.get(String(row[idKey]))
    if (children) row[childrenKey] = children
    else delete row[childrenKey]
    children?.forEach(attach)
  }
  const roots = rows.filter(row => !ids.has(String(row[parentKey])))
  roots.forEach(attach)
  return roots as Item[]
}

/*
 * Filters hotline groups by a keyword, without changing the given groups, and drops those left
 * empty; a blank keyword thus keeps each group that has entries.
 */
import type { HotlineGroup } from '@/features/property/api/communityHotline'

export function findHotlines(groups: HotlineGroup[], text: string) {
  const keyword = text.trim().toLowerCase()
  const matches = (value?: string | null) => Boolean(value?.toLowerCase().includes(keyword))
  // If the name of a group matches, all its entries stay.
  return groups
    .map(({ name, list }) => ({
      name,
      list: (list ?? []).filter(({ label, mobile }) => matches(name) || matches(label) || matches(mobile)),
    }))
    .filter(({ list }) => list.length)
}

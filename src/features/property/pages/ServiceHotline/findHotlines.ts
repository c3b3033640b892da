import type { HotlineGroup } from '@/features/property/api/communityHotline'

/** If a service's name matches the text, returns all its numbers. Otherwise returns only the numbers that match. */
export function findHotlines(groups: HotlineGroup[], text: string) {
  const keyword = text.trim().toLowerCase()
  const matches = (value?: string | null) => Boolean(value?.toLowerCase().includes(keyword))
  return groups
    .map(({ name, list }) => ({
      name,
      list: (list ?? []).filter(({ label, mobile }) => matches(name) || matches(label) || matches(mobile)),
    }))
    .filter(({ list }) => list.length)
}

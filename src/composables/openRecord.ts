import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'

/** What a list knew of the record that it opened last, and the page that shows it. */
let opened: { page: string, record: unknown } | undefined

/** Opens the page of a record on a list. Until the service has answered, that page shows what the list knew. */
export function openRecord(path: string, query: QueryValues, record: unknown) {
  opened = { page: formatAddress(parseAddress(path, query)), record }
  return push(path, query)
}

export function useListedRecord<Listed>() {
  const { path, query } = usePage()
  return opened?.page === formatAddress({ path, query }) ? opened.record as Listed : undefined
}

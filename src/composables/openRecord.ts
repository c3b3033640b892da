import { createUserCheck } from '@/api/token'
import { userChanges } from '@/api/userChanges'
import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'

/** The record that the user has just opened from a list. */
let opened: { page: string, record: unknown, isSameUser: () => boolean, changeCount: number } | undefined

/** With `useListedRecord`, the page that this opens can show the record until the server answers. */
export function openRecord(path: string, query: QueryValues, record: unknown) {
  opened = { page: formatAddress(parseAddress(path, query)), record, isSameUser: createUserCheck(), changeCount: userChanges.made }
  return push(path, query)
}

/** Some fields of a record from a list may be missing. */
export const isFromList = (record: unknown) => opened?.record === record

export function useListedRecord<Listed>() {
  const { path, query } = usePage()
  const isUsable = opened?.page === formatAddress({ path, query }) && opened.isSameUser() && opened.changeCount === userChanges.made
  return isUsable ? opened!.record as Listed : undefined
}

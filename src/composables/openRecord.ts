import { watch } from 'vue'
import { isRecordGone, userChanges } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'
import { useLoader } from './useLoader'

/**
 * The record that a list opened last, and the page that shows it. It counts only for the same user, and until they change something:
 * an order that was paid since would show as unpaid.
 */
let opened: { page: string, record: unknown, isSameUser: () => boolean, made: number } | undefined

/** Opens the page of a record in a list. Until the service answers, that page shows the list's record. */
export function openRecord(path: string, query: QueryValues, record: unknown) {
  opened = { page: formatAddress(parseAddress(path, query)), record, isSameUser: createUserCheck(), made: userChanges.made }
  return push(path, query)
}

/** Whether this record comes from a list, which may leave fields out. */
export const isListed = (record: unknown) => opened?.record === record

export function useListedRecord<Listed>() {
  const { path, query } = usePage()
  const isThis = opened?.page === formatAddress({ path, query }) && opened.isSameUser() && opened.made === userChanges.made
  return isThis ? opened!.record as Listed : undefined
}

/**
 * Loads the record that a page is about, at once. A record that doesn't exist any more disappears, and the page can say why. After any
 * other failure the record that showed before stays.
 */
export function useRecord<Shown>(ask: () => Promise<Shown>, options: { known?: Shown, once?: boolean } = {}) {
  const known = 'known' in options ? options.known : useListedRecord<Shown>()
  const loader = useLoader(ask, known, options)
  const { data, status, error, load } = loader
  watch(error, (reason) => {
    if (!reason || !isRecordGone(reason)) return
    data.value = undefined
    status.value = 'failed'
  }, { flush: 'sync' })
  void load()
  return loader
}

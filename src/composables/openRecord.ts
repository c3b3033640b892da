import { watch } from 'vue'
import { isRecordGone, userChanges } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'
import { useLoader } from './useLoader'

/**
 * The record that the user last opened from a list, and the address of its page. It is no longer used after the user has changed something,
 * or another user has signed in: a paid order would still show as unpaid.
 */
let opened: { page: string, record: unknown, isSameUser: () => boolean, made: number } | undefined

/** Opens the page of a record that the user has tapped in a list. Until the server answers, that page shows the record from the list. */
export function openRecord(path: string, query: QueryValues, record: unknown) {
  opened = { page: formatAddress(parseAddress(path, query)), record, isSameUser: createUserCheck(), made: userChanges.made }
  return push(path, query)
}

/** Returns whether this record comes from a list. Lists may leave out some fields. */
export const isFromList = (record: unknown) => opened?.record === record

export function useListedRecord<Listed>() {
  const { path, query } = usePage()
  const isThis = opened?.page === formatAddress({ path, query }) && opened.isSameUser() && opened.made === userChanges.made
  return isThis ? opened!.record as Listed : undefined
}

/**
 * Loads the record of a page as soon as the page opens. If the record no longer exists, it disappears from the page. After any other
 * failure the page still shows the earlier record.
 */
export function useRecord<Shown>(ask: () => Promise<Shown>, options: { preview?: Shown, loadOnce?: boolean } = {}) {
  const known = 'preview' in options ? options.preview : useListedRecord<Shown>()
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

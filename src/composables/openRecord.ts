import { watch } from 'vue'
import { isRecordGone, userChanges } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'
import { useLoader } from './useLoader'

/**
 * The record that the user last opened from a list, and the address of its page. After the user has changed anything, the record isn't used
 * any more, since a paid order could still show as unpaid. Another user never sees it.
 */
let opened: { page: string, record: unknown, isSameUser: () => boolean, changeCount: number } | undefined

/** Opens the page of a record that the user has tapped in a list. Until the server answers, that page shows the record from the list. */
export function openRecord(path: string, query: QueryValues, record: unknown) {
  opened = { page: formatAddress(parseAddress(path, query)), record, isSameUser: createUserCheck(), changeCount: userChanges.made }
  return push(path, query)
}

/** Returns whether a page still shows the record from the list. Some of its fields may be missing. */
export const isFromList = (record: unknown) => opened?.record === record

/** Returns the record from the list, if the user has opened this page with `openRecord`. */
export function useListedRecord<Listed>() {
  const { path, query } = usePage()
  const isUsable = opened?.page === formatAddress({ path, query }) && opened.isSameUser() && opened.changeCount === userChanges.made
  return isUsable ? opened!.record as Listed : undefined
}

/**
 * Loads the record of a page as soon as the page opens. If the record no longer exists, it disappears from the page. After any other
 * failure the page still shows the earlier record. Until the record has loaded, the page shows `preview`, or else the record from the list.
 */
export function useRecord<Shown>(ask: () => Promise<Shown>, options: { preview?: Shown, loadOnce?: boolean } = {}) {
  const firstShown = 'preview' in options ? options.preview : useListedRecord<Shown>()
  const loader = useLoader(ask, firstShown, options)
  const { data, status, error, load } = loader
  watch(error, (reason) => {
    if (!reason || !isRecordGone(reason)) return
    data.value = undefined
    status.value = 'failed'
  }, { flush: 'sync' })
  void load()
  return loader
}

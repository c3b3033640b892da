import { watch } from 'vue'
import { isRecordGone } from '@/api/failures'
import { hideFailure, userChanges } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'
import { useLoader } from './useLoader'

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

/** Until the server answers, the page shows `preview`, such as the record from `useListedRecord`. */
export function useRecord<Shown>(fetchRecord: () => Promise<Shown>, options: { preview?: Shown, loadOnce?: boolean } = {}) {
  const loader = useLoader(fetchRecord, options)
  const { data, status, error } = loader
  watch(error, (reason) => {
    if (!reason) return
    if (isRecordGone(reason)) {
      data.value = undefined
      status.value = 'gone'
      hideFailure(reason) // because the page shows the reason
    } else if (status.value === 'gone') status.value = 'failed'
  }, { flush: 'sync', immediate: true })
  return loader
}

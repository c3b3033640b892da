import { watch } from 'vue'
import { changes, isGone } from '@/api/request'
import { createUserCheck } from '@/api/token'
import { formatAddress, parseAddress, push, usePage, type QueryValues } from '@/platform/pages'
import { useLoader } from './useLoader'

/**
 * What a list knew of the record that it opened last, and the page that shows it. It is for whoever has opened it, and only until
 * they change something: an order that was paid since would show as unpaid.
 */
let opened: { page: string, record: unknown, isSameUser: () => boolean, made: number } | undefined

/** Opens the page of a record on a list. Until the service has answered, that page shows what the list knew. */
export function openRecord(path: string, query: QueryValues, record: unknown) {
  opened = { page: formatAddress(parseAddress(path, query)), record, isSameUser: createUserCheck(), made: changes.made }
  return push(path, query)
}

/** Whether this is what a list knew, not the record itself. */
export const isListed = (record: unknown) => opened?.record === record

export function useListedRecord<Listed>() {
  const { path, query } = usePage()
  const isThis = opened?.page === formatAddress({ path, query }) && opened.isSameUser() && opened.made === changes.made
  return isThis ? opened!.record as Listed : undefined
}

/**
 * Loads the record that a page is about, at once. What has been taken away meanwhile no longer shows, and the page can say why.
 * What is known of it stays after any other failure.
 */
export function useRecord<Shown>(ask: () => Promise<Shown>, options: { known?: Shown, once?: boolean } = {}) {
  const known = 'known' in options ? options.known : useListedRecord<Shown>()
  const loader = useLoader(ask, known, options)
  const { data, status, error, load } = loader
  watch(error, (reason) => {
    if (!reason || !isGone(reason)) return
    data.value = undefined
    status.value = 'failed'
  }, { flush: 'sync' })
  void load()
  return loader
}

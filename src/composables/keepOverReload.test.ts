/*
 * Checks which entries outlive a reload. The first test plays a start of the app and a removal by
 * another tab; the second opens the same form several times on one page, as reloads would, and
 * combines the kept private fields with the draft.
 */
import { beforeAll, expect, test } from 'vitest'
import { nextTick, reactive } from 'vue'
import { push, topPage } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { inPage, openApp, signIn } from '~/test/app'
import { forgetClosedPages, keepChangesOverReload } from './keepOverReload'
import { useDraft } from './useDraft'

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a start removes what closed pages had kept, and another browser tab can\'t remove what an open page keeps', async () => {
  await push('/pagesSub/mime/about')
  // The visit of the top page makes this entry belong to an open page; no page has the visit
  // `closed`.
  const open = { visit: topPage()!.visit, value: '门禁 2580' }
  const closed = { visit: 'closed', value: '取件码 8-2' }
  setStorage('user:1:kept:open', open)
  setStorage('user:1:kept:closed', closed)
  setStorage('user:2:kept:closed', closed)
  setStorage('kept:closed', closed)
  // This key has no `kept:` after the user, so the entry stays although its visit is closed.
  setStorage('user:1:order:held', closed)
  // Needs no `await`: the entries are removed before the function first waits.
  forgetClosedPages()
  expect(['user:1:kept:open', 'user:1:kept:closed', 'user:2:kept:closed', 'kept:closed', 'user:1:order:held'].map(key => getStorage(key)))
    .toEqual([open, '', '', '', closed])

  for (const [key, value] of Object.entries({ 'user:1:kept:open': open, 'user:1:kept:closed': closed })) {
    // Browsers send the `storage` event only to the other tabs, so the test removes the entry and
    // sends the event itself.
    localStorage.removeItem(key)
    window.dispatchEvent(new StorageEvent('storage', { key, oldValue: JSON.stringify(value), newValue: null }))
  }
  expect(['user:1:kept:open', 'user:1:kept:closed'].map(key => getStorage(key))).toEqual([open, ''])
})

test('after a reload, a stored record has the private number that the user has typed, unless it has changed meanwhile or they discard it', async () => {
  await push('/pagesSub/mime/about')
  const isPrivate = (field: string) => field.endsWith('IdNumber')
  async function open(ownerIdNumber: string) {
    const form = reactive({ ownerIdNumber, workerIdNumber: '' })
    const draft = inPage(() => useDraft('filing', form, { isExcluded: isPrivate, editsRecord: true }))
    inPage(() => keepChangesOverReload('ids', form, isPrivate))
    await nextTick()
    return { form, draft }
  }
  const { form: first } = await open('1')
  first.ownerIdNumber = '2'
  // The watcher that stores the change runs only after this tick.
  await nextTick()
  // The typed 2 was stored with 1 as the value before it. The record now says 3, so the 2 isn't
  // restored; with 1 it is.
  expect((await open('3')).form.ownerIdNumber).toBe('3')
  const { form, draft } = await open('1')
  expect(form.ownerIdNumber).toBe('2')
  // The user discards what the form has restored, not what they have typed since.
  form.workerIdNumber = '4'
  draft.discard()
  expect(form).toEqual({ ownerIdNumber: '1', workerIdNumber: '4' })
})

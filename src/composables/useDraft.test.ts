/*
 * Runs `useDraft` in bare effect scopes instead of pages: stopping a scope stands for leaving the
 * page, and calling `useDraft` again with the same name stands for reopening the form. The tests
 * follow a draft through storage when it is sent, changed, shared by several forms, outdated or in
 * conflict with the server.
 */
import { expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { getStorage } from '@/platform/storage'
import { removeArrivedDraft, useDraft } from './useDraft'

test('when the entries have arrived at the server, their draft is deleted, unless the user has changed them since', async () => {
  const form = reactive({ text: '' })
  const page = effectScope()
  const { key, markSent, hasArrived } = page.run(() => useDraft('comment', form))!
  async function write(text: string) {
    form.text = text
    // The watcher in `useDraft` runs only in the next flush. Without this tick it would run after
    // `markSent` and reset the sent state.
    await nextTick()
  }
  await write('种子还有吗？')
  markSent()
  removeArrivedDraft(key)
  expect([hasArrived.value, getStorage(key)]).toEqual([true, ''])

  await write('我来拿')
  markSent()
  await write('我周末来拿')
  removeArrivedDraft(key)
  expect(hasArrived.value).toBe(false)
  // Stopping the scope stores the newer text at once and as unsent, so the next
  // `removeArrivedDraft` leaves it alone.
  page.stop()
  removeArrivedDraft(key)
  expect(getStorage(key)).toMatchObject({ changes: { text: ['', '我周末来拿'] } })
})

test('if the same form is open twice and one is sent, the other says that its entries have arrived, unless they were changed', async () => {
  const open = () => {
    const form = reactive({ text: '' })
    return { form, draft: effectScope().run(() => useDraft('repair', form))! }
  }
  const left = open()
  left.form.text = '水管漏水'
  await nextTick()
  left.draft.markSent()
  // Both forms restore the sent draft and take over its sent state; typing in `other` then clears
  // that state there.
  const [again, other] = [open(), open()]
  expect(again.form.text).toBe('水管漏水')
  other.form.text = '灯不亮'
  await nextTick()
  // `left` stops listening before it announces the arrival, so its own `hasArrived` stays false.
  left.draft.finish()
  expect([left, again, other].map(({ draft }) => draft.hasArrived.value)).toEqual([false, true, false])
})

test('after two months, a form forgets entries that were sent without an answer, but no unsent ones', async () => {
  const open = (name: string) => {
    const form = reactive({ text: '' })
    const page = effectScope()
    return { form, page, draft: page.run(() => useDraft(name, form))! }
  }
  const forms = ['sent', 'unsent'].map(open)
  for (const { form } of forms) form.text = '借梯子'
  await nextTick()
  forms[0].draft.markSent()
  for (const { page } of forms) page.stop()
  // Only `Date` is faked, so real timers go on. `readDraft` checks the age of sent drafts only,
  // which is why the unsent one survives.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61 * 24 * 3600 * 1000 })
  expect(['sent', 'unsent'].map(name => open(name).form.text)).toEqual(['', '借梯子'])
  vi.useRealTimers()
})

test('a form shows the user\'s unsent changes of a record again, except in fields that others have changed since', async () => {
  function open(record: Record<string, unknown>) {
    const form = reactive(record)
    const page = effectScope()
    page.run(() => useDraft('stored', form, { editsRecord: true }))
    return { form, page }
  }
  // `name` needs its key even without a value, because `useDraft` restores only fields that are
  // `in` the form.
  const { form, page } = open({ name: undefined, picture: '/a.png?sign=1', text: '旧' })
  Object.assign(form, { name: '王', picture: '/b.png?sign=1', text: '新' })
  await nextTick()
  page.stop()
  // The old and new `picture` differ only in `sign`, which doesn't count as a change by others.
  // `text` was '旧' when the draft began and is now '别人写的', so the draft's '新' is dropped.
  expect(open({ name: undefined, picture: '/a.png?sign=2', text: '别人写的' }).form).toEqual({
    name: '王', picture: '/b.png?sign=1', text: '别人写的',
  })
})

import { expect, test } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { getStorage } from '@/platform/storage'
import { endDraft, useDraft } from './useDraft'

test('what has arrived leaves its form and the phone, but not what somebody has written since', async () => {
  const form = reactive({ text: '' })
  const page = effectScope()
  const { key, send, hasArrived } = page.run(() => useDraft('comment', form))!
  async function write(text: string) {
    form.text = text
    await nextTick()
  }
  await write('种子还有吗？')
  send()
  endDraft(key)
  expect([hasArrived.value, getStorage(key)]).toEqual([true, ''])

  await write('我来拿')
  send()
  await write('我周末来拿')
  endDraft(key)
  expect(hasArrived.value).toBe(false)
  page.stop()
  endDraft(key)
  expect(getStorage(key)).toMatchObject({ changes: { text: ['', '我周末来拿'] } })
})

test('what was sent has arrived for whoever has opened its form again meanwhile, but not what they have written since', async () => {
  const open = () => {
    const form = reactive({ text: '' })
    return { form, draft: effectScope().run(() => useDraft('repair', form))! }
  }
  const left = open()
  left.form.text = '水管漏水'
  await nextTick()
  left.draft.send()
  const [again, other] = [open(), open()]
  expect(again.form.text).toBe('水管漏水')
  other.form.text = '灯不亮'
  await nextTick()
  left.draft.forget()
  expect([left, again, other].map(({ draft }) => draft.hasArrived.value)).toEqual([false, true, false])
})

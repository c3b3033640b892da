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

/*
 * Checks when the message of a failed call appears as a toast and when it is held back. The
 * sandbox plays the server and refuses calls with a Refusal, whose text is the message to look
 * for, and collectToasts gathers what the user would see. The first test compares a list with a
 * change, the second follows a page whose loader runs again while something is open above it.
 */
import { waitFor } from '@testing-library/dom'
import { expect, test } from 'vitest'
import { defineComponent, ref } from 'vue'
import { useLoader } from '@/composables/useLoader'
import { toast } from '@/platform/dialogs'
import { closeOnBack, push, refreshTopPage } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { wait } from '@/platform/timers'
import { Refusal } from '~/sandbox/http'
import { collectToasts, openApp, signIn } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import { quietly } from './failures'
import { request, requestList } from './request'

test('while a success message shows, the error of a list waits, but the error of a change shows at once', async () => {
  const refuse = (text: string) => () => {
    throw new Refusal(text)
  }
  sandbox.get('/test/list', refuse('列表暂时不可用'))
  sandbox.post('/test/change', refuse('余额不足'))
  const toasts = collectToasts()
  toast('转赠成功')
  await requestList({ url: '/test/list' }).catch(() => {})
  // The list's call has already failed here, yet its message isn't shown.
  expect(toasts).toEqual(['转赠成功'])
  await waitFor(() => expect(toasts).toEqual(['转赠成功', '列表暂时不可用']))
  await request({ url: '/test/change', method: 'post' }).catch(() => {})
  // One turn of the timers is enough, so this message can't have waited for the toast before it.
  await wait(0)
  expect(toasts.at(-1)).toBe('余额不足')
})

test('a page that loads again behind an open picker shows no error message, even if its call begins after an await', async () => {
  const isPicking = ref(true)
  let calls = 0
  let isRefused = false
  sandbox.get('/test/places', () => {
    calls++
    if (isRefused) throw new Refusal('系统繁忙')
    return []
  })
  const loadPlaces = async () => {
    // The request starts only after this await, when the synchronous part of the loader's run is
    // already over.
    await Promise.resolve()
    return requestList({ url: '/test/places' })
  }
  const screen = 'pagesSub/test/test'
  setScreen(screen, defineComponent(() => {
    closeOnBack(isPicking)
    const { status } = useLoader(loadPlaces)
    return () => status.value
  }))
  await openApp()
  await signIn()
  await push(`/${screen}`)
  await waitFor(() => expect(document.querySelector('.page.top')?.textContent).toContain('ready'))

  isRefused = true
  const toasts = collectToasts()
  refreshTopPage()
  await waitFor(() => expect(calls).toBe(2))
  // Nothing signals that a toast stays away, so the test gives a wrong one time to appear.
  await wait(100)
  await quietly(loadPlaces).catch(() => {})
  await wait(100)
  expect(toasts).toEqual([])
  isPicking.value = false
  // The same refusal is told now, which shows that the open picker was what kept it quiet.
  refreshTopPage()
  await waitFor(() => expect(toasts).toEqual(['系统繁忙']))
})

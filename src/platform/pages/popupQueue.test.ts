/*
 * Puts questions into the queue of an app that is opened anew for each test, and checks which one
 * shows. A question resolves with the user's answer, or with undefined if it is dropped or its
 * page closes.
 */
import { waitFor } from '@testing-library/dom'
import { beforeEach, expect, test } from 'vitest'
import { ref } from 'vue'
import { dialogs, openApp, tap } from '~/test/app'
import { shownModals } from '../dialogs'
import { queueModal, back, clearPopupQueue, push, relaunch, topPage } from '.'

const shown = () => shownModals.value.map(({ options }) => options.title)
/**
 * Without a path, the question counts as requested by the user and belongs to the page in view.
 */
const ask = (title: string, path?: string) => queueModal(modal => modal({ title }), path)

beforeEach(() => openApp())

test('the app asks one question at a time, and the next one waits for the answer', async () => {
  // All three wait at once. Even requested questions don't cover each other, because the queue
  // picks only the first that fits.
  const asked = ['位置', '签到', '支付密码'].map(title => ask(title))
  for (const title of ['位置', '签到', '支付密码']) {
    await tap(title, dialogs)
    expect(document.querySelectorAll('.dialog-host .van-dialog')).toHaveLength(1)
    await tap('确定', dialogs)
  }
  expect(await Promise.all(asked)).toHaveLength(3)
})

test('a question only shows on its own page, and disappears when that page closes', async () => {
  await push('/pagesSub/agreement/privacy-policy')
  const [ofHome, ofPage, next] = [ask('位置', 'pages/home/home'), ask('协议'), ask('下一个')]
  await waitFor(() => expect(shown()).toEqual(['协议']))
  await tap('确定', dialogs)
  expect(await ofPage).toMatchObject({ confirm: true })
  await waitFor(() => expect(shown()).toEqual(['下一个']))
  // Drops the question for home, but not the one showing, which can still be answered.
  clearPopupQueue()
  await tap('取消', dialogs)
  await next
  expect(await ofHome).toBeUndefined()

  const [left, waiting] = [ask('协议', 'pagesSub/agreement/user-agreement'), ask('位置', 'pages/home/home')]
  expect(await left).toBeUndefined() // the page isn't open
  expect(shown()).toEqual([])
  await back()
  await waitFor(() => expect(shown()).toEqual(['位置']))
  await tap('确定', dialogs)
  expect(await waiting).toMatchObject({ confirm: true })

  const open = ask('签到')
  await waitFor(() => expect(shown()).toEqual(['签到']))
  await push('/pagesSub/agreement/privacy-policy')
  expect(shown()).toEqual([])
  await back()
  // Leaving the page only hid the question, since home was still open below. The relaunch then
  // closes home, which ends it.
  expect(shown()).toEqual(['签到'])
  await relaunch('/pagesSub/agreement/user-agreement')
  expect(await open).toBeUndefined()
  await relaunch('/pages/home/home')

  await push('/pagesSub/agreement/privacy-policy')
  // This one never shows: its page closes while it waits.
  const closed = ask('位置', 'pages/home/home')
  await relaunch('/pagesSub/agreement/user-agreement')
  expect(await closed).toBeUndefined()
})

test('a question that the app asks by itself waits until no popup is open, but one that the user has asked for shows at once', async () => {
  const code = ref(true)
  // Stands for an open popup, so the screen doesn't count as free. The reminder has to wait,
  // although it was queued first.
  topPage()!.popups.add(() => code.value)
  const [reminder, permission] = [ask('签到', 'pages/home/home'), ask('相机')]
  await waitFor(() => expect(shown()).toEqual(['相机']))
  await tap('确定', dialogs)
  await permission
  expect(shown()).toEqual([])
  code.value = false
  await waitFor(() => expect(shown()).toEqual(['签到']))
  code.value = true // a popup that opens under the question doesn't remove it
  expect(shown()).toEqual(['签到'])
  await tap('确定', dialogs)
  expect(await reminder).toMatchObject({ confirm: true })
})

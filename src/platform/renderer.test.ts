/*
 * Plays a browser translator against the real renderer: the tests replace Vue's text nodes by
 * hand, change the state, and compare what the element shows. The order of the steps matters,
 * because the renderer notes foreign changes in an observer and finishes its updates in
 * microtasks.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { h, nextTick, reactive } from 'vue'
import { createApp, mountApp } from './renderer'

/**
 * Observer callbacks are microtasks, so they have run by the time this timer fires.
 */
const pause = () => new Promise(resolve => setTimeout(resolve))

async function showOrder() {
  const order = reactive({ name: '保洁', state: '待支付' })
  const element = document.createElement('div')
  mountApp(createApp(() => h('p', [order.name, h('br'), order.state])), element)
  await pause()
  return { order, text: element.querySelector('p')! }
}

test('new texts show, also if the browser translated the old ones one after another', async () => {
  const { order, text } = await showOrder()
  for (const [index, translation] of ['Cleaning', 'Unpaid'].entries()) {
    // The `br` is child 1, so the two texts are children 0 and 2.
    text.childNodes[2 * index].replaceWith(translation)
    await pause()
  }
  order.state = '已支付'
  await nextTick()
  expect(text.textContent).toBe('保洁已支付')
})

test('Chrome, which translates each text node once and late, gets new nodes for the texts that have changed or returned', async () => {
  document.documentElement.classList.add('translated-ltr')
  onTestFinished(() => document.documentElement.classList.remove('translated-ltr'))
  const { order, text } = await showOrder()
  const [name, , state] = text.childNodes
  name.replaceWith('Cleaning')
  await pause()
  order.state = '已支付'
  await nextTick()
  // A copy has taken the place of `state`, which has no parent now, so this late translation
  // changes nothing.
  state.replaceWith('Unpaid')
  expect(text.textContent).toBe('保洁已支付')
  expect([...text.childNodes]).not.toContain(name)
})

test.each([
  ['returns if the translation of the old one comes late', 9000, '保洁已支付'],
  ['stays translated later', 11_000, '保洁Paid'],
])('before Chrome marks the page, a new text %s', async (_, ms, shown) => {
  const { order, text } = await showOrder()
  // Begins after `showOrder`, whose pause needs a real timer.
  vi.useFakeTimers()
  order.state = '已支付'
  await nextTick()
  // The renderer remembers a changed text for 10,000 ms: at 9000 the translation is undone, at
  // 11,000 it stays.
  await vi.advanceTimersByTimeAsync(ms)
  document.documentElement.classList.add('translated-ltr')
  onTestFinished(() => document.documentElement.classList.remove('translated-ltr'))
  text.lastChild!.replaceWith('Paid')
  await vi.advanceTimersByTimeAsync(0)
  expect(text.textContent).toBe(shown)
})

test('what an extension has added and removed doesn\'t return', async () => {
  const { order, text } = await showOrder()
  const icon = document.createElement('i')
  text.append(icon)
  await pause()
  // This update restores Vue's own list of children, which never contained the icon.
  order.state = '已支付'
  await nextTick()
  icon.remove()
  await pause()
  order.state = '已完成'
  await nextTick()
  expect(text.innerHTML).toBe('保洁<br>已完成')
})

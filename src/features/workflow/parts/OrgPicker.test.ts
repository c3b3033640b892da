/*
 * Checks the picker for people from a form and the details of a person in the contacts. The first
 * test keeps one form open throughout: it walks down the departments, goes back up until the
 * picker closes, then opens it again and chooses by search. What the picker shows is read from the
 * top page only.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { expect, onTestFinished, test } from 'vitest'
import { pressBack, topPage } from '@/platform/pages'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { rewriteAnswers } from '~/test/sandbox'

const levels = () => [...document.querySelectorAll('.page.top nav button')].map(button => button.textContent)
/**
 * The closed picker stays in the document and is only hidden, so its presence would prove nothing.
 */
const isOpen = () => document.querySelector<HTMLElement>('.page.top .org-picker')!.style.display !== 'none'

test('the back button goes up level by level and then closes the picker, and choosing a second person replaces the first', async () => {
  await openApp()
  await signIn('13800000007')
  await openApp('/wflow/submit/InitiateProcess?code=leave')
  await type('半天请填 0.5', '3')
  await tap('三天及以上请选择交接人')
  await tap('服务运营部')
  await tap('客服组')
  await waitFor(() => expect(levels()).toEqual(['组织', '服务运营部', '客服组']))
  await pressBack()
  await waitFor(() => expect(levels()).toEqual(['组织', '服务运营部']))
  await pressBack()
  // The first of these two steps leads from "服务运营部" up to "组织", the second closes the picker. A
  // third would leave the form.
  await pressBack()
  await waitFor(() => expect(isOpen()).toBe(false))
  expect(topPage()!.path).toBe('wflow/submit/InitiateProcess')

  await tap('三天及以上请选择交接人')
  await tap('确认')
  await waitFor(() => dialogs().getByText('无选中项'))
  // The count must stay at 1 after the second name too, because that choice replaces the first.
  for (const name of ['方敏', '宋佳']) {
    await type('搜索人员', name.slice(0, 1))
    fireEvent.click(await page().findByText(name, { selector: 'b' }))
    await waitFor(() => page().getByText('已选 [1] 项'))
  }
  await tap('确认')
  await waitFor(() => expect(page().getByText('工作交接人').closest('.van-field')!.textContent).toContain('宋佳'))
  expect(page().getByText('工作交接人').closest('.van-field')!.textContent).not.toContain('方敏')
})

test('in the contacts, the sex 0 means a woman if it is a number, and a man if it is a text', async () => {
  await signIn('13800000007')
  for (const [sex, text] of [['0', '男'], [0, '女']]) {
    // The returned function runs when the whole test ends, not after each round.
    onTestFinished(rewriteAnswers('/detail', user => ({ ...user, sex })))
    await openApp('/wflow/contacts/contacts')
    await type('搜索人员', '宋')
    fireEvent.click(await page().findByText('宋佳', { selector: 'b' }))
    await waitFor(() => expect(page().getByText('性别').closest('.van-cell')!.textContent).toBe(`性别${text}`))
  }
})

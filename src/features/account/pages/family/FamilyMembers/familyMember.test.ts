/*
 * Walks through the life of a family member on the page: filling in the form, adding, editing and
 * removing. The sandbox's list of members is read directly to see what the server has stored. The
 * second test builds on the first, which leaves the first member in place.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { familyMembersOf } from '~/sandbox/features/account/familyMembers'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const members = familyMembersOf(sandbox.world)
const names = () => page().queryAllByRole('article').map(card => card.querySelector('b')!.textContent)

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a member is added with a complete form, keeps the photo when the name changes, and is removed after the user confirms', async () => {
  await openApp('/pagesSub/mime/familyMember')
  // Both sides are sorted, because the order of the cards doesn't matter here.
  await waitFor(() => expect(names().toSorted()).toEqual(['李志远', '李想', '王建平'].toSorted()))
  await waitFor(() => page().getByText('配偶'))

  await tap('添加家庭成员')
  // The form fills up row by row, and each attempt must name the next problem. Spaces alone don't
  // count as a name, and eleven digits aren't enough for a phone number: 12345678901 is refused.
  for (const [placeholder, text, problem] of [
    ['请输入姓名', '  ', '请输入姓名'], ['请输入姓名', ' 王奶奶 ', '请输入正确的手机号码'],
    ['请输入手机号码', '12345678901', '请输入正确的手机号码'], ['请输入手机号码', '13612345678', '请选择关系'],
  ]) {
    await type(placeholder, text)
    await tap('确认提交')
    await dialogs().findByText(problem)
  }
  await tap('请选择')
  await tap('祖父母')
  await tap('确认')
  await tap('确认提交')
  await waitFor(() => expect(names()).toContain('王奶奶'))
  // The name is stored without the spaces typed around it, and 祖父母 as '5'.
  expect(members.at(-1)).toMatchObject({ userId: '1', name: '王奶奶', phone: '13612345678', relation: '5', avatar: '' })

  const [photo] = members.map(({ avatar }) => avatar)
  // The nth edit button belongs to the nth card, so a name's position finds its button.
  const edit = (name: string) => fireEvent.click(page().getAllByText('编辑')[names().indexOf(name)])
  edit('李志远')
  await waitFor(() => page().getByText('编辑家庭成员'))
  await type('请输入姓名', '李志远爸爸')
  await tap('确认提交')
  await waitFor(() => expect(names()).toContain('李志远爸爸'))
  expect(members[0]).toMatchObject({ avatar: photo, relation: '1' })

  // Three members plus the new one make four. Cancelling keeps them, confirming leaves three, and
  // the question must close both times.
  for (const [answer, left] of [['取消', 4], ['确定', 3]] as const) {
    fireEvent.click(page().getAllByText('删除')[1])
    fireEvent.click(await dialogs().findByRole('button', { name: answer }))
    await waitFor(() => expect([names().length, dialogs().queryByText('确定要删除该家庭成员吗？')]).toEqual([left, null]))
  }
})

test('a member without a name can be edited, and the form asks for the name', async () => {
  Object.assign(members[0], { name: null })
  await openApp('/pagesSub/mime/familyMember')
  // A name of null must appear as an empty title, not as the word "null".
  await waitFor(() => expect(names()).toContain(''))
  fireEvent.click(page().getAllByText('编辑')[names().indexOf('')])
  await tap('确认提交')
  await dialogs().findByText('请输入姓名')
})

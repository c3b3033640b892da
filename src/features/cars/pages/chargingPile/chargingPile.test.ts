/*
 * Tests how an owner applies for a charging pile, corrects a rejected application and sends it
 * again, and how other residents are kept out. The tests drive the real pages and compare the
 * outcome with the sandbox's applications. Lost answers, refused requests and changes made on the
 * server meanwhile check that no input is lost and nothing is saved twice. The last test needs no
 * page and checks identity card numbers directly.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { lifecycle } from '@/platform/lifecycle'
import { topPage } from '@/platform/pages'
import { store } from '@/store'
import { isIdCardNumber } from '@/utils/idCard'
import { chargingPilesOf } from '~/sandbox/features/cars/chargingPiles'
import { Refusal } from '~/sandbox/http'
import { choosePictures, collectToasts, dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

const list = '/pagesProperty/charging-pile/charging-pile'
const form = '/pagesProperty/charging-pile/form'
const applications = chargingPilesOf(sandbox.world)
/**
 * `topPage` gives the path without its leading slash, so the slash is cut off before comparing.
 */
const at = (path: string) => waitFor(() => expect(topPage()!.path).toBe(path.slice(1)))

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('an owner applies for a charging pile; the application is saved once, though the answer got lost', async () => {
  await openApp(list)
  fireEvent.click(page().getByRole('button', { name: '充电桩申请' }))
  await waitFor(() => page().getByDisplayValue('江畔云庭 3幢1单元1202室'))
  fireEvent.click(page().getByPlaceholderText('请选择车位'))
  for (const name of ['B区', '地下二层', '203']) await tap(name)
  await waitFor(() => page().getByDisplayValue('B区地下二层203'))
  const { currentHouse } = store
  // Switches to another house and back. A parking space belongs to the house it was chosen for, so
  // the field must be empty for the new house and filled again for the old one.
  for (const [house, space] of [[{ ...currentHouse, houseId: 'new', doorNumber: '9幢901' }, ''], [currentHouse, 'B区地下二层203']] as const) {
    store.SET_currentHouse(house)
    // The page notices a new current house when the app comes back to the front, which these two
    // events imitate.
    lifecycle.emit('hide')
    lifecycle.emit('show')
    await page().findByDisplayValue(`江畔云庭 ${house.doorNumber}`)
    await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('请选择车位').value).toBe(space))
  }

  for (const input of document.querySelectorAll('.page.top input[type=file]')) choosePictures(['paper.png'], input)
  await type('请输入品牌', '星能')
  await type('请输入型号', 'XN-7K')
  // The last digit is wrong. The weighted sum of the first 17 digits is 237, which leaves 6 when
  // divided by 11, and 6 calls for the check digit 6, not 7.
  await type('请输入证件号码', '330108198805120027')
  fireEvent.click(page().getByText('请选择'))
  await tap('居民身份证')
  await tap('确认')
  // Waits until no upload is shown as running, as the application needs the ids of the uploaded
  // files.
  await waitFor(() => expect(document.querySelectorAll('.page.top .van-uploader__mask')).toHaveLength(0))
  await tap('提交')
  await waitFor(() => page().getByText('请输入正确的证件号码'))
  const draft = () => Object.entries(localStorage).find(([key]) => key.startsWith('draft:'))?.[1]
  await waitFor(() => expect(draft()).toContain('XN-7K'))
  // The draft stays in the phone's storage, so it must leave out the number of the identity card.
  expect(draft()).not.toContain('330108198805120027')
  // The space at the end is deliberate: the form must accept a number with a stray blank.
  await type('请输入证件号码', '330108198805120026 ')
  const before = applications.length
  loseAnswers('/communityChargePileApply', 1)
  await tap('提交')
  await at(list)
  expect(applications).toHaveLength(before + 1)
  expect(applications[0]).toMatchObject({
    houseId: '91', communityId: '101', parkingSpaceName: 'B区地下二层203', applyCapacity: 200,
    idType: '0', phonenumber: '13800000001', status: '0',
  })
})

test('the user corrects a rejected application and sends it again; if it can\'t be loaded, no empty form opens', async () => {
  const rejected = applications.find(({ status }) => status === '2')!
  const { houses } = sandbox.world
  // The current house becomes a rented one, while the application belongs to another house.
  // Correcting it must not depend on owning the current house.
  const rented = { ...houses.find(({ houseId }) => houseId === rejected.houseId)!, id: 'rented', houseId: 'rented', identity: '2' }
  houses.push(rented)
  await signIn()
  store.SET_currentHouse(rented)
  let broken = true
  sandbox.get('/app/communityChargePileApply/:id', () => {
    if (broken) throw new Refusal('系统繁忙')
    return rejected
  })
  await openApp(list)
  await waitFor(() => page().getByText(`审核意见：${rejected.auditOpinion}`))
  await tap('修改')
  await waitFor(() => page().getByText('重新加载'))
  expect(page().queryByText('提交')).toBeNull()
  broken = false
  await tap('重新加载')
  await waitFor(() => page().getByDisplayValue(rejected.idCardNo!))
  await type('请输入品牌', '远行')
  // Approves the application while the form is open. The form must then refuse to send, because
  // sending would set an approved application back to pending.
  rejected.status = '1'
  await tap('提交')
  await page().findByText('申请已通过')
  // Rejected again, so the form may send. The brand typed before must still be there after the
  // page was opened anew.
  rejected.status = '2'
  await openApp(list)
  await tap('修改')
  await waitFor(() => page().getByDisplayValue('远行'))
  const toasts = collectToasts()
  loseAnswers('/communityChargePileApply', 1)
  await tap('提交')
  await at(list)
  // The retry finds the application already pending because of the lost first answer. The user
  // must see neither a warning about a change nor one about the network.
  expect(toasts.filter(text => /变化|网络/.test(text))).toEqual([])
  expect(rejected).toMatchObject({ id: '2', status: '0', chargeBrand: '远行' })
})

test('a resident who doesn\'t own the house sees that only owners may apply', async () => {
  await signIn('13800000008')
  await openApp(list)
  await waitFor(() => expect(page().getByText('只有业主才能申请').closest('button')!.disabled).toBe(true))
  await openApp(form)
  await waitFor(() => dialogs().getByText('只有业主才能申请充电桩'))
})

test('the number of an identity card needs a real date and the right last digit', () => {
  // The second and third numbers differ in the last digit alone, and the fifth lacks it. The X in
  // the first is a regular check character that stands for 10.
  const numbers = ['11010519491231002X', '330108198805120026', '330108198805120027', '330108198802300023', '33010819880512002', '']
  expect(numbers.filter(isIdCardNumber)).toEqual(numbers.slice(0, 2))
})

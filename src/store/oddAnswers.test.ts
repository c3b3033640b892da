/*
 * Gives the app answers that are refused, empty, null or of an unexpected type, and checks that it
 * shows a page or a message all the same. The tests replace answers of the sandbox server, then
 * sign in or open pages as a user would, and wait for a text to appear. A replacement has to be in
 * place before the step that asks for it, so the order of the lines matters.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { push, switchTab, topPage } from '@/platform/pages'
import { FullAnswer, Refusal } from '~/sandbox/http.ts'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { rewriteAnswers, sandbox } from '~/test/sandbox'
import { store } from '.'
import { userKey } from './userKey'

beforeAll(() => openApp())

test.each([
  ['a refusal with the code of an expired session', () => { throw new Refusal('验证码错误', 401) }, '验证码错误'],
  ['a success with nothing in it', () => null, '登录失败，请重试'],
  ['a success without a token', () => ({ token: null }), '登录失败，请重试'],
])('if the answer to a sign-in is %s, the user isn\'t signed in and sees a message', async (_name, answer, text) => {
  await openApp('/pagesSub/login/login')
  sandbox.post('/smsLoginEnc', answer)
  await type('请输入手机号', '13800000001')
  page().getByRole('checkbox').click()
  await tap('发送验证码')
  // No button is tapped after this: entering the four digits is what starts the sign-in.
  fireEvent.input(await waitFor(() => page().getByLabelText('验证码')), { target: { value: '1234' } })
  await waitFor(() => dialogs().getByText(text))
  expect([topPage()!.path, store.token]).toEqual(['pagesSub/login/login', ''])
})

/**
 * Encoded once here and once more in the table below, so "{" becomes "%7B" and then "%257B" in the
 * address.
 */
const booking = encodeURIComponent(JSON.stringify({ id: '1', title: '日常保洁', chargesKey: '2小时', chargesValue: '88', serviceId: '1001' }))
const bills = { rows: [{ id: 1, billMonth: null, payableAmount: '12' }, { id: 2, billMonth: '2026-01', payableAmount: 30 }], total: 2 }

test.each([
  ['no houses at all', '/pagesSub/pfp/index', '/app/pfpHouseBill/summary', null, '暂无物业缴费账单'],
  ['no houses from the older calls for property fees', '/pagesOrder/ropertyPayment/index', '/app/propertyPay/myHouses', null, '暂无数据'],
  ['a bill without its month', '/pagesSub/pfp/bills?houseId=91', '/app/pfpHouseBill/list', new FullAnswer(bills), '¥12.00'],
  [
    'a group that the user hasn\'t joined, which the server writes as "0"', '/pagesneighborhood/interest-community/detail?id=g1',
    '/app/communityGroup/getGroupInfo/:id', { id: 1, groupName: '读书会', isJoined: '0' }, '加入社群',
  ],
  ['a booking that a link has encoded twice', `/pagesOrder/pay/index?info=${encodeURIComponent(booking)}`, '/nothing', null, '日常保洁'],
])('the page still opens with %s', async (_name, address, url, answer, text) => {
  await openApp()
  await signIn()
  // Comes after the sign-in, so that only the page opened next gets this answer.
  sandbox.get(url, () => answer)
  await openApp(address)
  await waitFor(() => page().getAllByText(text))
})

test('a user whose record has `id` instead of `userId` also gets storage keys of their own', async () => {
  await openApp()
  const restoreAnswers = rewriteAnswers('/getInfo', ({ user: { userId, ...user }, ...account }) => ({
    ...account, user: { ...user, id: userId },
  }))
  await signIn('13800000001')
  const keyOfFirstUser = userKey('searchHistory')
  await signIn('13800000002')
  // Without a user id, `userKey` returns the bare name, and both keys would be "searchHistory".
  // Different keys show that `id` was taken over as the user's id.
  expect(userKey('searchHistory')).not.toBe(keyOfFirstUser)
  restoreAnswers()
})

test('the app works for an account without houses, menus or dictionaries', async () => {
  const missing = (url: string, data: unknown = null) => sandbox.get(url, () => data)
  missing('/getInfo', { user: { userId: 1, nickName: '王晓梅' }, houseInfo: null, userVehicle: null })
  ;[
    '/myAppMenuList', '/app/service/queryServiceMenuList', '/app/userHouseInfo/myList', '/getAllDictByDictType',
  ].forEach(url => missing(url))
  await signIn()
  // The server sends null here, but callers get a list that they can loop over.
  expect(await store.GetUserHouseInfo()).toEqual([])
  await switchTab('/pages/mime/mime')
  await waitFor(() => page().getByText('王晓梅'))
  await push('/pages/home/service')
  await waitFor(() => page().getByText('暂无服务'))
})

test('pages open even if the server sends null for missing fields and records', async () => {
  await openApp()
  await signIn()
  // Ids and the approval status are numbers here.
  const house = { id: 1, houseId: 1, communityId: 101, communityName: null, doorNumber: '9幢', approvalStatus: 0, authName: null }
  sandbox.get('/app/userHouseInfo/myList', () => [null, house])
  sandbox.get('/app/coupon/center/list', () => [
    {
      templateId: 7, couponName: '新客券', couponType: 'amount', faceValue: 5, minAmount: null, useScope: null, receiveRule: null,
      expireType: null,
    },
  ])
  await openApp('/pagesSub/house/apply')
  await waitFor(() => page().getByText('9幢'))
  // The sign-in came before the list was replaced, so this makes the store ask for the houses
  // again.
  await store.GetUserHouseInfo()
  await openApp('/pagesSub/house/house-select/houseSelectPage')
  await waitFor(() => page().getByText('9幢'))
  await openApp('/pagesSub/mime/coupon/coupon')
  await tap('领券中心')
  await waitFor(() => page().getByText('新客券'))
})

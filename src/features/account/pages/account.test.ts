/*
 * Tests the pages for the profile, the payment password's code and the closing of an account by
 * tapping and typing as a user would. Each test starts signed in. The tests then compare three
 * places: what the page shows, what the simulated server holds in `world`, and what the app keeps
 * in its store and on the phone. Within a test, the steps build on each other, so their order
 * matters.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { request } from '@/api/request'
import { topPage } from '@/platform/pages'
import { getStorage, setStorage, storageKeys } from '@/platform/storage'
import { store } from '@/store'
import { account } from '~/sandbox/ground/account'
import { tokenOf } from '~/sandbox/world'
import { dialogs, collectToasts, openApp, page, signIn, tap, type, uploadPicture } from '~/test/app'
import { loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'

const { world } = sandbox
/**
 * Looks only in the top page, so an element of a page below it isn't taken by mistake. The error
 * makes `waitFor` try again until the element is there.
 */
function find(selector: string) {
  const found = document.querySelector(`.page.top ${selector}`)
  if (!found) throw new Error(`no ${selector}`)
  return found
}
const valueOf = (placeholder: string) => page().getByPlaceholderText<HTMLInputElement>(placeholder).value

beforeEach(async () => {
  await openApp()
  await signIn()
})

test('a profile is saved completely or not at all, and mistakes show at their fields', async () => {
  await openApp('/pagesSub/mime/myInfo')
  await tap('编辑')
  await type('请输入昵称', '晓梅')
  await tap('男')
  await tap('取消')
  expect([valueOf('请输入昵称'), world.users[0].nickName]).toEqual(['王晓梅', '王晓梅'])

  await tap('编辑')
  // A lone space must count as an empty nickname, and below, the space after the email address
  // must not be saved.
  await type('请输入昵称', ' ')
  await type('请输入邮箱', 'xiaomei')
  await tap('确定')
  await waitFor(() => [page().getByText('请填写昵称'), page().getByText('请输入正确的邮箱格式')])
  await type('请输入昵称', '晓梅')
  await type('请输入邮箱', 'xiaomei@example.com ')
  fireEvent.click(await waitFor(() => find('.van-uploader__preview-delete')))
  await waitFor(() => find('input[type=file]'))
  await uploadPicture('me.png')
  await tap('确定')
  await dialogs().findByText('保存成功')
  // Birthday and sex weren't edited in this round, but must still be in the saved profile.
  const { nickName, email, avatar, birthday, sex } = world.users[0]
  expect({ nickName, email, birthday, sex }).toEqual({ nickName: '晓梅', email: 'xiaomei@example.com', birthday: '1990-03-05', sex: '1' })
  expect([store.userInfo.avatar, store.userInfo.nickName]).toEqual([avatar, '晓梅'])

  // This is set directly on the server, so saving a new nickname must leave a field alone that the
  // user hasn't edited.
  world.users[0].faceImage = '77'
  await tap('编辑')
  await type('请输入昵称', '小梅')
  await tap('确定')
  await waitFor(() => expect(world.users[0].nickName).toBe('小梅'))
  expect(world.users[0].faceImage).toBe('77')

  const toasts = collectToasts()
  await tap('编辑')
  await type('请输入昵称', '小小')
  // The server stores the change, but its answer gets lost. The page must find out that the change
  // was made and leave the editing mode, without a message about the network.
  void loseAnswers('/updateInfo', 1)
  await tap('确定')
  await page().findByText('编辑')
  expect([valueOf('请输入昵称'), world.users[0].nickName]).toEqual(['小小', '小小'])
  expect(toasts).not.toContain('网络异常，请检查网络')
})

test('from a pasted message, the code that resets the payment password is read', async () => {
  await openApp('/pagesSub/mime/paymentPasswordSmsVerify')
  // The message also contains the 5 of "5分钟", which must not end up in the code.
  await type('请输入验证码', '【Welmo】验证码：1234，5分钟内有效')
  await waitFor(() => expect(valueOf('请输入验证码')).toBe('1234'))
})

test('a nickname has at most 50 letters, but a longer one that is already stored doesn\'t keep the user from changing other things', async () => {
  const [user] = world.users
  // 60 letters are over the limit, so this save succeeds only if an unchanged nickname isn't
  // checked.
  user.nickName = '梅'.repeat(60)
  await openApp('/pagesSub/mime/myInfo')
  await tap('编辑')
  await type('请输入邮箱', 'mei@example.com')
  await tap('确定')
  await waitFor(() => expect(user).toMatchObject({ nickName: '梅'.repeat(60), email: 'mei@example.com' }))
  await tap('编辑')
  await type('请输入昵称', '梅'.repeat(51))
  await tap('确定')
  await page().findByText('昵称最多50个字')
  // Each flower takes two UTF-16 units, so this text has a `length` of 100. It must still count as
  // 50 letters.
  await type('请输入昵称', '🌸'.repeat(50))
  await tap('确定')
  await waitFor(() => expect(user.nickName).toBe('🌸'.repeat(50)))
})

test('if a code can\'t be sent, one message says so and gives the reason', async () => {
  const toasts = collectToasts()
  loseAnswers('/smsCaptchaEnc', 2)
  for (const [address, message] of [['paymentPasswordSmsVerify', '发送失败'], ['cancelAccountVerify', '验证码发送失败']]) {
    await openApp(`/pagesSub/mime/${address}`)
    await tap('获取验证码')
    // The whole list is compared, so a second message about the same failure would fail the test.
    await waitFor(() => expect(toasts).toEqual([`${message}：网络异常，请检查网络`]))
    toasts.length = 0
  }
})

test('a closed account is signed out everywhere, and the phone keeps only the data of other users', async () => {
  // Taken before the account is closed, to check at the end that the server refuses it.
  const oldToken = tokenOf('13800000001')
  // This must be looked up before `othersData` is stored, because that contains a key of the same
  // form, which has to survive.
  const communityKey = storageKeys().find(key => /^[\da-f]{32}$/.test(key))!
  const ownData = { 'draft:1:booking': { remark: '门禁 2580' }, 'user:1:vehicleList': ['浙A8K21M'], payments: [{ id: '7', user: '1' }] }
  const othersData = {
    'draft:2:booking': { remark: '放门口' },
    '0123456789abcdef0123456789abcdef': { id: '102' },
    'card:pending': { outTradeNo: '8', userId: '2' },
    'childCareServices': [{ id: 'CC2', userId: '2' }],
  }
  Object.entries({ ...ownData, ...othersData }).forEach(([key, value]) => setStorage(key, value))
  // This replaces the list just stored by one with entries of both users. Only CC2 may remain.
  setStorage('childCareServices', [{ id: 'CC1', userId: '1', location: '门禁 2580' }, ...othersData.childCareServices])
  store.SET_IS_OLD_MODE(true)

  await openApp('/pagesSub/mime/cancelAccount')
  expect(page().getByRole('button', { name: '申请注销' })).toHaveProperty('disabled', true)
  fireEvent.click(page().getByRole('checkbox'))
  await tap('申请注销')
  await tap('获取验证码')
  await dialogs().findByText('验证码发送成功')
  await type('请输入验证码', '999999')
  await tap('确认注销')
  await dialogs().findByText(refusalPattern('验证码错误或已过期'))
  await type('请输入验证码', '123456')
  loseAnswers('/deregister', 1)
  // The answer to the closing is lost, and the app's question whether the user still exists fails
  // as well. The app can't know the result then, so the user confirms again. That second try must
  // end in success, although the account is already closed.
  const getInfo = vi.fn(() => {
    account(sandbox)
    return Response.error()
  })
  sandbox.get('/getInfo', getInfo)
  await tap('确认注销')
  await waitFor(() => expect(getInfo).toHaveBeenCalledOnce())
  await tap('确认注销')
  await dialogs().findByText('账号注销成功')
  expect(dialogs().queryByText('登录已失效，是否前往登录？')).toBeNull()

  // The display mode for older people belongs to the phone, not to the account, so it stays on.
  expect([topPage()?.path, store.token, store.isOldMode]).toEqual(['pagesSub/login/login', '', true])
  expect(storageKeys().filter(key => key in ownData || key === communityKey)).toEqual([])
  expect(Object.keys(othersData).map(key => getStorage(key))).toEqual(Object.values(othersData))
  // Searches the whole storage, so it also finds remains under keys that the test doesn't list.
  expect(JSON.stringify(localStorage)).not.toMatch(/2580|浙A8K21M|13800000001/)
  store.SET_token(oldToken)
  await expect(request({ url: '/getInfo' })).rejects.toMatchObject({ code: 401 })
})

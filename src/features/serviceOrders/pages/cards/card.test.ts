/*
 * Opens the card shop in the running app and checks its categories, the redeeming of codes and the
 * parsing of texts that contain a code. The user is signed in by a token put straight into the
 * store. Redeemed codes stay used in the sandbox, so the steps of the redeeming test depend on
 * their order.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { findExchangeCode } from '@/features/serviceOrders/exchangeCode'
import { topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { store } from '@/store'
import { tokenOf } from '~/sandbox/world'
import { dialogs, openApp, page, tap, type } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

beforeAll(() => store.StartLogin(tokenOf('13800000001')))

test('the chosen category stays chosen until it no longer exists; a tap on a prepaid card opens its page', async () => {
  // The route returns this very array, so `pop()` further down changes what the next refresh
  // receives. The second category carries its name in another field and must still be shown.
  const categories = [{ id: 1, name: '家政保洁' }, { id: 3, categoryName: '长者关怀' }]
  sandbox.get('/app/biz/benefit/servicePackageCategory/listEnable', () => categories)
  await openApp('/pagesOrder/card/index')
  await tap('长者关怀')
  await waitFor(() => page().getByText('老人助浴*4+理发修脚*1'))

  // Waits for what the page's first listener returns, so that the checks run after the refresh.
  const refresh = () => topPage()!.events.emit('pullDownRefresh')[0]
  await refresh()
  expect(page().getByText('助浴暖心卡')).toBeTruthy()
  categories.pop()
  await refresh()
  expect(page().queryByText('助浴暖心卡')).toBeNull()

  await tap('全屋焕新卡')
  await waitFor(() => expect(topPage()).toMatchObject({ path: 'pagesOrder/card/detail', query: { couponId: '2' } }))
})

test('a code can be typed or scanned, and redeemed only once', async () => {
  await openApp('/pagesOrder/card/index')
  const ask = async () => fireEvent.click(await waitFor(() => page().getByRole('button', { name: '兑换卡券' })))
  await ask()
  // Without its separators this has 13 letters, not 10 characters.
  await type('请输入10位兑换码', 'clean-cool care')
  await tap('确认兑换')
  await waitFor(() => dialogs().getByText('兑换码需为10位字母和数字组合'))
  // A whole message may be pasted. The field keeps just the code, in capitals, and isn't misled by
  // the 11-digit phone number.
  await type('请输入10位兑换码', '【Welmo】13800000002，恭喜获得空调清洗卡1张，兑换码：clean20269')
  await tap('确认兑换')
  await waitFor(() => dialogs().getByText('兑换码不存在'))
  expect(page().getByPlaceholderText<HTMLInputElement>('请输入10位兑换码').value).toBe('CLEAN20269')
  await type('请输入10位兑换码', 'clean-2026 8')
  // The first answer gets lost, yet the user must end up with a success message, not with a
  // failure or a used code.
  loseAnswers('/exchangePackage?exchangeCode=CLEAN20268', 1)
  await tap('确认兑换')
  await tap('是的', dialogs)
  await waitFor(() => dialogs().getByText('兑换成功'))

  // The first scan gives an unusable code, and every later one gives the same good code, so the
  // last scan meets a code that is already used.
  const scan = vi.fn().mockResolvedValueOnce({ result: '{"code":"no"}' }).mockResolvedValue({ result: '{"code":"cool2026ac"}' })
  scanner.replace({ scan })
  await ask()
  await tap('扫码兑换')
  await waitFor(() => dialogs().getByText('二维码兑换码无效'))
  await tap('扫码兑换')
  await waitFor(() => dialogs().getByText('兑换成功'))
  await ask()
  expect(page().getByPlaceholderText<HTMLInputElement>('请输入10位兑换码').value).toBe('')
  await tap('扫码兑换')
  await waitFor(() => dialogs().getByText('兑换码已使用'))
})

// In the first row the parameter's name may have any case, `%2D` is read as a hyphen and dropped,
// and the remaining 12 characters are cut to 10.
test.each([
  ['https://a.example.com/Card?REDEEMCODE=ab%2D1234567890&code=', 'AB12345678'],
  ['您的兑换码：home2027ok，请妥善保管', 'HOME2027OK'],
  ['AB-12-CD-34-EF', 'AB12CD34EF'],
  ['', ''],
])('from the text "%s" the app reads the code "%s"', (text, code) => expect(findExchangeCode(text)).toBe(code))

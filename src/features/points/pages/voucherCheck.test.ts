/*
 * Checks how staff redeem vouchers by scan, typed code or link, how the code is read from a text,
 * and how the owner's popup reacts. The vouchers belong to the shared sandbox world, so a voucher
 * used in one test stays used in the next. The last test therefore resets their states and signs
 * in as the owner.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import { refreshTopPage, topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { vouchersOf } from '~/sandbox/features/points/pointsVouchers'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'
import { readVerifyCode } from './VoucherCheck/readVerifyCode'

/**
 * The very object that the sandbox keeps, so its `pointsStatus` shows what the server has stored,
 * and a test can set it.
 */
const [voucher] = vouchersOf(sandbox.world)

beforeAll(async () => {
  await openApp()
  await signIn('13800000005')
})

test('staff scan a voucher, see its goods and mark it as used; two taps send this only once', async () => {
  // The first scan gives a link without a code and the second one with it; `shift` hands them out
  // in turn.
  const codes = ['https://welmo.example.com/goods?id=7', `https://welmo.example.com/goods?id=7&code=${voucher.verifyCode}`]
  scanner.replace({ scan: async () => ({ result: codes.shift()!, scanType: 'QR_CODE' }) })
  await openApp('/pagesSub/points/review/review')
  await tap('扫码核销')
  await dialogs().findByText('未识别到核销码')
  await tap('扫码核销')
  await waitFor(() => page().getByText(voucher.itemName!))
  const button = page().getByRole('button', { name: '确认核销' })
  fireEvent.click(button)
  // The second tap comes before any answer to the first.
  fireEvent.click(button)
  await waitFor(() => page().getByText('订单已全部核销'))
  expect(voucher.pointsStatus).toBe('1')

  await tap('继续核销')
  // The spaces around the code must be ignored, or the query wouldn't find the voucher.
  await type('请输入核销码', ` ${voucher.verifyCode} `)
  await tap('查询')
  await dialogs().findByText(refusalPattern('该商品券已核销'))
  // Opens the second voucher but leaves without confirming, so the next test can still use it.
  await openApp(`/pagesSub/points/review/review?verifyCode=${vouchersOf(sandbox.world)[1].verifyCode}`)
  await tap('返回工作台')
  await waitFor(() => expect(topPage()?.path).toBe('pages/mime/mime'))
})

test('if the answer to a confirmation gets lost, the page explains that the voucher has probably been marked as used', async () => {
  const [, other] = vouchersOf(sandbox.world)
  // The server marks the voucher as used, but the app doesn't hear of it. Another attempt is
  // therefore refused, and the page has to explain why.
  loseAnswers('/order/verify', 1)
  await openApp(`/pagesSub/points/review/review?verifyCode=${other.verifyCode}`)
  await tap('确认核销')
  await page().findByText(refusalPattern('该商品券已核销'))
  page().getByText(/很可能那次已经成功/)
  await tap('继续核销')
  await type('请输入核销码', other.verifyCode!)
  await tap('查询')
  // The phone remembers that it has sent this code, so the refusal also says when.
  await dialogs().findByText(new RegExp(`${refusalPattern('该商品券已核销').source}。这部手机 .+ 提交过`))
})

// Covers spaces, encoded text, a percent sign that can't be decoded, two matching keys, an encoded
// URL, and text without a code.
test.each([
  [' A1 ', 'A1'], ['A%201', 'A 1'], ['100%', '100%'], ['https://a.cn/b?x=1&verifyCode=A1&code=B2', 'A1'],
  ['https%3A%2F%2Fa.cn%2Fb%3Fcode%3DA1', 'A1'], ['https://a.cn/b?x=1', ''], ['', ''], [undefined, ''],
])('in "%s" the code is "%s"', (text, code) => expect(readVerifyCode(text)).toBe(code))

test('the popup with a voucher\'s code closes once the voucher has been used', async () => {
  await signIn()
  // Leaves exactly one voucher unused, so its code is the one to look for.
  for (const other of vouchersOf(sandbox.world)) other.pointsStatus = other === voucher ? '0' : '1'
  await openApp('/pagesneighborhood/points/index')
  await tap('查看已兑换代金券/商品券')
  for (const button of await page().findAllByText('查看核销码')) fireEvent.click(button)
  await page().findByText(voucher.verifyCode)
  voucher.pointsStatus = '1'
  // Nothing closes the popup by hand; the reload must notice the new state.
  refreshTopPage()
  await waitFor(() => expect(page().queryByText(voucher.verifyCode)).toBeNull())
})

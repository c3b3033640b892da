/*
 * Plays staff who charge a customer at a canteen till by scanning the customer's personal QR code,
 * and checks the result in the sandbox's wallet. `showCode` makes the scanner return a code at
 * once, and `scanCustomer` opens the scan page with it and waits until the till shows the canteen
 * and the masked phone number. The staff member signs in once for the whole file. The tests share
 * one sandbox world, so balances are compared with the one read at the start of a test.
 */
import { waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test, vi } from 'vitest'
import { back, topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { wait } from '@/platform/timers'
import { balanceOf } from '~/sandbox/features/payment/wallet'
import { FullAnswer } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'

const { world, get, site } = sandbox
const scanPage = 'pagesCharge/servicePoint/cateringScan'

/**
 * The code became valid one second ago and expires `validFor` milliseconds from now. Both times
 * follow the current `Date`, so a new code is fresh even after a test has moved the clock.
 */
function showCode(validFor: number) {
  const toTime = (ms: number) => dayjs().add(ms).toISOString()
  const code = { type: 'personalQrCode', phonenumber: '13800000002', startTime: toTime(-1000), endTime: toTime(validFor) }
  scanner.replace({ scan: async () => ({ result: JSON.stringify(code), scanType: 'QR_CODE' }) })
}
async function scanCustomer(validFor: number) {
  showCode(validFor)
  await openApp(`/${scanPage}`)
  await waitFor(() => page().getByText('云庭食堂 · 热菜档口'))
  page().getByText('138****0002')
}

beforeAll(async () => {
  await openApp('/pages/mime/mime')
  await signIn('13800000007')
})

test('the customer whose code was scanned pays the typed amount, without the digits after the cents', async () => {
  const before = balanceOf(world, '2')
  await scanCustomer(60000)
  await type('0.00', '12.345')
  await tap('确认收款')
  await dialogs().findByText('收款成功')
  // Rounding 12.345 would charge 12.35. `toBeCloseTo` accepts less than 0.005 of difference, so it
  // tells the two amounts apart.
  expect(balanceOf(world, '2')).toBeCloseTo(Number(before) - 12.34)
})

test('one minute after the scan, the customer can be charged though their code has expired, but not three minutes after it', async () => {
  // Only `Date` is faked. The timers stay real, because `waitFor` and `findByText` need them to
  // poll.
  vi.useFakeTimers({ toFake: ['Date'] })
  const before = Number(balanceOf(world, '2'))
  const chargeLater = async (minutes: number) => {
    await scanCustomer(9000)
    expect(document.activeElement).toBe(page().getByPlaceholderText('0.00'))
    await type('0.00', '12')
    // The code lasts 9 seconds, so it has expired after either jump, and only the time since the
    // scan differs.
    vi.setSystemTime(Date.now() + minutes * 60 * 1000)
    await tap('确认收款')
  }
  await chargeLater(1)
  await waitFor(() => expect(balanceOf(world, '2')).toBeCloseTo(before - 12))

  await chargeLater(3)
  await dialogs().findByText('个人码已过期，请重新扫码')
  expect(balanceOf(world, '2')).toBeCloseTo(before - 12)
})

test.each([false, true])('if the platform doesn\'t answer, the staff read that the result is unknown (after they have left the page: %s)', async (hasLeft) => {
  await scanCustomer(60000)
  let loseAnswer = () => {}
  const isLost = new Promise<void>(resolve => (loseAnswer = resolve))
  // The request hangs until `loseAnswer` is called, so the user can leave the page before the
  // connection breaks.
  site('/catering-platform/app/thirdPlatform/onsiteOrder', (_request, response) => void isLost.then(() => response.destroy()))
  await type('0.00', '12')
  await tap('确认收款')
  await wait(100)
  if (hasLeft) await back()
  loseAnswer()
  await dialogs().findByText('收款结果未知')
  await tap('知道了', dialogs)
})

test('without a scan, nobody can be charged, and the staff read a message if the platform\'s address is missing', async () => {
  const endTime = dayjs().add(1, 'day').toISOString()
  await openApp(`/pagesCharge/servicePoint/collect?phonenumber=13800000001&startTime=2026-01-01&endTime=${endTime}`)
  await dialogs().findByText('扫码信息缺失')

  // The scan itself works here, so the till opens and the message appears there.
  get('/app/config/configKey/cy.jump.url', () => new FullAnswer({ msg: '' }))
  showCode(60000)
  await openApp(`/${scanPage}`)
  await dialogs().findByText(/请联系管理员配置 cy.jump.url/)
  expect(topPage()!.path).toBe('pagesCharge/servicePoint/collect')
})

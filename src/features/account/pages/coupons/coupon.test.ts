/*
 * Checks coupons on two levels: the coupon page in the running app, where coupons are listed and
 * claimed, and the functions that decide on opening times and build texts, which are called
 * directly. The page tests share one signed-in user and one sandbox world, and each of them claims
 * a different coupon, so an earlier claim doesn't use up a later one's limit. They compare what
 * the page shows with what the sandbox has stored.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test } from 'vitest'
import type { CouponTemplate } from '@/features/account/api/couponCenter'
import dayjs from '@/platform/dayjs'
import { back, push } from '@/platform/pages'
import { offersOf } from '~/sandbox/features/account/couponCenter'
import { couponsOf, usableCoupons } from '~/sandbox/ground/coupons'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'
import { hasOpened } from './CouponsPage/couponOpening'
import { conditionText, formatCouponExpiry, nextOpeningText, validityText, weekdayText } from './CouponsPage/couponTexts'

/**
 * These are the sandbox's own lists, not copies: the tests read stored claims from the first and
 * edit the second to change what the server answers next.
 */
const coupons = couponsOf(sandbox.world)
const offers = offersOf(sandbox.world)
/**
 * Only the first two tabs count, because the page has further tabs for the states of coupons. A
 * tab without a badge gives `undefined`.
 */
const badges = () => page().getAllByRole('tab').slice(0, 2).map(tab => tab.querySelector('.badge')?.textContent)
/**
 * A claimed coupon's name appears twice, among the user's own and among those on offer. The last
 * match is the card with the claim button.
 */
const cardOf = (name: string) => page().getAllByText(name).at(-1)!.closest<HTMLElement>('.me-card')!
const buttonOf = (name: string) => cardOf(name).querySelector('button')!

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('a claimed coupon appears among the user\'s own, and the numbers on both tabs change', async () => {
  await openApp('/pagesSub/mime/coupon/coupon')
  const ownedCount = usableCoupons(sandbox.world, '1').length
  // The second badge is still missing here, because the coupons on offer haven't been opened yet.
  await waitFor(() => expect(badges()).toEqual([String(ownedCount), undefined]))
  await tap('领券中心')
  await waitFor(() => expect(buttonOf('冬日暖心券').textContent).toBe('立即领取'))
  expect(page().queryByText('内测体验券')).toBeNull()
  const [, claimable] = badges()
  // Two clicks follow each other before an answer can arrive. They must lead to a single claim,
  // which the count of stored coupons proves below.
  fireEvent.click(buttonOf('冬日暖心券'))
  fireEvent.click(buttonOf('冬日暖心券'))
  const newBadges = [String(ownedCount + 1), String(Number(claimable) - 1)]
  await waitFor(() => expect([buttonOf('冬日暖心券').textContent, badges()]).toEqual(['已达上限', newBadges]))
  expect(coupons.filter(({ couponName }) => couponName === '冬日暖心券')).toHaveLength(1)

  await tap('我的优惠券')
  await tap('待使用')
  // One match is the user's new coupon, the other the card on offer, which stays in the page.
  await waitFor(() => expect(page().getAllByText('冬日暖心券')).toHaveLength(2))
  await tap('已使用')
  await waitFor(() => page().getByText('秋日大扫除券'))
  expect(page().queryByText('新邻居见面礼')).toBeNull()
})

test('if the answer to a claim got lost, the user can claim a second coupon as soon as the list counts the first one', async () => {
  await openApp('/pagesSub/mime/coupon/coupon')
  await tap('领券中心')
  const name = '年末大扫除八五折'
  // The server carries out this claim, but the app never gets the answer. That is why two coupons
  // are stored at the end, although the page reports only one success.
  const lost = loseAnswers('/coupon/receive/2', 1)
  fireEvent.click(await waitFor(() => buttonOf(name)))
  await lost
  // Leaving and returning makes the page load the list again, and 已领1/2 shows that the lost claim
  // was counted.
  await push('/pagesSub/mime/about')
  await back()
  await waitFor(() => expect(cardOf(name).textContent).toContain('已领1/2'))
  fireEvent.click(buttonOf(name))
  await dialogs().findByText('领取成功')
  expect(coupons.filter(({ couponName, sourceType }) => couponName === name && sourceType === 'claim')).toHaveLength(2)
})

test('if the server refuses a claim, the page shows the reason and loads the coupons again, and the next claim gets a new id', async () => {
  const requestIds: string[] = []
  let refuses = true
  sandbox.post('/app/coupon/receive/:templateId', ({ body }) => {
    // Each request's id is kept, so that the refused claim can be compared with the one after it.
    requestIds.push(body.requestId)
    if (refuses) throw new Refusal('手慢了，优惠券已领完')
  })
  await openApp('/pagesSub/mime/coupon/coupon')
  await tap('领券中心')
  fireEvent.click(await waitFor(() => buttonOf('业主专享满减券')))
  // The stock changes only after the click, so the new number can come only from a list loaded
  // after the refusal.
  Object.assign(offers.find(({ templateId }) => templateId === '3')!, { stock: 1 })
  await dialogs().findByText('手慢了，优惠券已领完')
  // The space after the number keeps a stock such as 10 from matching.
  await waitFor(() => expect(cardOf('业主专享满减券').textContent).toContain('剩1 '))
  refuses = false
  fireEvent.click(buttonOf('业主专享满减券'))
  await dialogs().findByText('领取成功')
  // A set drops equal ids, so a size of 2 proves that the second claim didn't reuse the first id.
  // The pattern below is that of a random UUID, version 4.
  expect(new Set(requestIds).size).toBe(2)
  expect(requestIds[0]).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)
})

test('the button opens at its time without a call', async () => {
  // The format drops the milliseconds, so the coupon opens between three and four seconds from
  // now, which leaves time to see the closed button first.
  const receiveStartTime = dayjs().add(4, 'second').format('YYYY-MM-DD HH:mm:ss')
  Object.assign(offers.find(({ templateId }) => templateId === '7')!.rule, { receiveStartTime })
  await openApp('/pagesSub/mime/coupon/coupon')
  await tap('领券中心')
  await waitFor(() => expect(buttonOf('新春团圆餐券').textContent).toBe('未到时间'))
  // From here on the list can't be loaded, so the button can change only by the page's own clock.
  sandbox.get('/app/coupon/center/list', () => { throw new Refusal('系统繁忙') })
  await waitFor(() => expect(buttonOf('新春团圆餐券').textContent).toBe('立即领取'))
  fireEvent.click(buttonOf('新春团圆餐券'))
  await dialogs().findByText('领取成功')
})

// Each row changes one thing in a coupon that would otherwise open. The row about house owners
// needs the signed-in user to own an approved house, since the check reads the houses from the
// store.
test.each<[string, boolean, Partial<CouponTemplate>]>([
  ['opens at its time', true, {}],
  ['has no more stock', false, { buttonState: 'sold_out' }],
  ['can be claimed only on other days', false, { receiveRule: { receiveWeekdays: '6,7' } }],
  ['can be claimed only earlier in the day', false, { receiveRule: { dailyReceiveUnlimited: 0, dailyReceiveEndTime: '08:30' } }],
  ['is for other people than house owners', false, { receiveRule: { receiveAudience: 'non_owner' } }],
  ['was still closed when the list loaded after its time', false, { nextOpenTime: '2026-12-30 08:00:00' }],
])('a coupon that %s: %s', (_, isOpen, template) => {
  // The list is loaded ten seconds before 09:00 on a Wednesday. With the tolerance of five
  // seconds, an opening time counts from 08:59:45 on: 09:00:00 passes, while 08:00:00 was already
  // over when the server answered. Wednesday is day 3, so '6,7' excludes it.
  const [loadedAt, now] = ['2026-12-30 08:59:50', '2026-12-30 09:00:00'].map(time => dayjs(time).valueOf())
  const coupon = { buttonState: 'not_started', nextOpenTime: '2026-12-30 09:00:00', ...template } as CouponTemplate
  expect(hasOpened(coupon, loadedAt, now)).toBe(isOpen)
})

// The timestamps are built from local date parts, so the expected text doesn't depend on the
// machine's time zone. One is in milliseconds, the other, as text, in seconds.
test.each([
  ['2026-01-31', '2026-01-31 23:59'], ['2026-01-31T08:05:00.000Z', '2026-01-31 08:05'], ['2026-01-31 8:05:00', '2026-01-31 08:05'],
  [new Date(2026, 0, 31, 8, 5).getTime(), '2026-01-31 08:05'], [String(new Date(2026, 0, 31, 8, 5).getTime() / 1000), '2026-01-31 08:05'],
  ['长期有效', '长期有效'], [null, ''],
])('for a coupon that expires at %s, the page shows the time "%s"', (time, text) => expect(formatCouponExpiry(time)).toBe(text))

test('the rules for claiming a coupon are shown as short texts', () => {
  // The lists cover a text with a stray space, days out of order, days with gaps, a full week and
  // two forms of "no days".
  const days = ['1, 2,3,4,5', [7, 6], [1, 3, 5], [1, 2, 3, 4, 5, 6, 7], '', null]
  expect(days.map(days => weekdayText(days as number[]))).toEqual(['每周一至周五', '每周六、周日', '每周一、周三、周五', '', '', ''])
  const rule = {
    receiveStartTime: '2026-01-05T00:00:00.000Z', receiveEndTime: '2026-02-06 23:59:59', receiveWeekdays: [1, 2, 3],
    dailyReceiveUnlimited: 0, dailyReceiveStartTime: '08:30:00', dailyReceiveEndTime: '17:00:00',
    receiveLimitCount: 2, receiveLimitPeriod: 'day',
  }
  // Type '1' selects the days after claiming, so no expiry dates are needed.
  const template = { templateId: '1', couponName: '', couponType: '', useScope: '', receiveRule: rule, expireType: '1', expireDays: 7 }
  expect(validityText(template)).toBe('领取后 7 天内有效 · 领券期 01.05~02.06')
  expect(conditionText(rule)).toBe('每周一至周三 · 时段 08:30-17:00 · 每人每日限领2张')
  expect([nextOpeningText('2026-01-05 06:00:00'), nextOpeningText()]).toEqual(['01.05 06:00', ''])
})

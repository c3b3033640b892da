/*
 * Drives the borrowing pages through the running app, as a resident and as staff, with a sandbox
 * in place of the server. The tests read the sandbox's records to check what a tap really changed,
 * and alter them to imitate changes made elsewhere. Several tests lose an answer or cut the
 * connection, to prove that a repeated tap neither books nor hands out an item twice.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import dayjs from 'dayjs'
import { beforeAll, expect, test, vi } from 'vitest'
import { shownToast } from '@/platform/dialogs'
import { topPage } from '@/platform/pages'
import { setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { borrowingsOf, rentalBorrow, rentalItemsOf } from '~/sandbox/features/borrowing/rentalBorrow'
import { Refusal } from '~/sandbox/http'
import { dialogs, awaitNetworkError, ageLostAnswer, openApp, page, signIn, tap, type } from '~/test/app'
import { goOfflineAfter, loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'

const folder = '/pagespropertyServices/RentalBorrow'
/**
 * This is the sandbox's own list, so new bookings appear in it and a status set here is what the
 * app gets next. The tests rely on the newest booking being at index 0.
 */
const borrowings = borrowingsOf(sandbox.world)
/**
 * Looks the item up on each call, so the result is the stock at that moment.
 */
const stockOf = (id: string) => rentalItemsOf(sandbox.world).find(({ itemId }) => itemId === id)!.remainingStock
const resident = '13800000001'
const staff = '13800000005'

async function openAs(phone: string, address: string) {
  await signIn(phone)
  await openApp(folder + address)
}
/**
 * The slash and the `$` make the whole last part of the path match: 'RentalBorrow' doesn't accept
 * 'RentalBorrowRecord'.
 */
const pageOpens = (name: string) => waitFor(() => expect(topPage()!.path).toMatch(new RegExp(`/${name}$`)))
const seeMessage = (text: string | RegExp) => waitFor(() => dialogs().getByText(text))

beforeAll(async () => {
  await openApp()
  await signIn(resident)
})

async function chooseReturnTime() {
  fireEvent.click(page().getByRole('button', { name: /请选择归还时间/ }))
  await tap('下一步')
  await tap('确认')
}

/**
 * Other cards can show the same count, so the item's name has to match as well.
 */
async function openBooked() {
  const cards = (await page().findAllByText('租借数量:2')).map(line => line.closest('.borrowing-card')!)
  fireEvent.click(cards.find(card => card.textContent!.includes('折叠手推车'))!)
}

test('an item is booked, handed out and returned; staff must show any damage in a picture, and confirm a missing piece', async () => {
  await openApp(`${folder}/rentalList`)
  await waitFor(() => page().getByText('人字梯'))
  await tap('搬运')
  // The ladder was listed before the category was tapped, so its absence shows that the filter
  // works.
  await waitFor(() => expect(page().queryByText('人字梯')).toBeNull())
  const passed = { borrowTime: ['', '2026-01-05 10:00'], planReturnTime: ['', '2026-01-06 10:00'] }
  // Stores a draft under this item's id before its form opens. The first attempt to send must
  // still be refused, because choices are missing.
  setStorage(`draft:1:borrowing:${rentalItemsOf(sandbox.world).find(({ itemName }) => itemName === '折叠手推车')!.itemId}`, { changes: passed })
  fireEvent.click(page().getByText('折叠手推车').closest('article')!.querySelector('button')!)
  await pageOpens('RentalBorrow')
  await tap('提交')
  await seeMessage('请填写完整信息')
  await tap('上门')
  await chooseReturnTime()
  fireEvent.click(document.querySelector('.page.top .van-stepper__plus')!)
  const before = borrowings.length
  // The answer to the booking gets lost, yet the list may grow by only one entry.
  loseAnswers('/rentalBorrowRecord', 1)
  await tap('提交')
  await pageOpens('RentalBorrowRecord')
  expect(borrowings).toHaveLength(before + 1)
  const booked = borrowings[0]
  expect(booked).toMatchObject({ itemName: '折叠手推车', borrowerStock: 2, borrowerName: '王晓梅', type: '0', status: '2' })
  // A precision of 1 accepts a difference below 0.05 hours, which is 3 minutes.
  expect(dayjs(booked.planReturnTime).diff(booked.borrowTime, 'hour', true)).toBeCloseTo(24, 1)
  await openApp(`${folder}/RentalBorrowDetail?id=${booked.id}`)
  await tap('自取')
  await tap('修改')
  await pageOpens('RentalBorrowRecord')
  expect(booked.isHomeDelivery).toBe('0')

  await openAs(staff, '/RentalOutbound')
  await tap('待出库')
  await openBooked()
  await pageOpens('BorrowOutbound')
  loseAnswers('/outbound', 1)
  await tap('确认出库')
  await seeMessage('出库成功')
  await pageOpens('RentalOutbound')
  // Handing out 2 pieces leaves 1 in stock, even though the answer to this request was lost too.
  expect([booked.status, booked.outboundStock, stockOf('2')]).toEqual(['3', 2, 1])

  await tap('待入库')
  await openBooked()
  await pageOpens('BorrowInbound')
  await tap('提交')
  await seeMessage('请选择是否有损坏')
  await tap('是')
  // Sending is refused twice: first without a choice about damage, then with damage reported but
  // no picture.
  await tap('提交')
  await seeMessage('请上传损坏凭证照片或视频')
  await tap('否')
  // Lowers the returned count from 2 to 1, which no longer equals the handed-out count, so the app
  // asks for confirmation.
  fireEvent.click(document.querySelector('.page.top .van-stepper__minus')!)
  await tap('提交')
  await tap('确定', dialogs)
  await pageOpens('RentalOutbound')
  // Only the returned piece goes back into stock: 1 + 1 = 2.
  expect([booked.status, booked.inboundStock, stockOf('2')]).toEqual(['10', 1, 2])
})

test('a scanned item counts as handed out at once, and the resident returns it; the form finds the item by its id alone', async () => {
  // Makes the item query fail, so that the form first offers to load again.
  sandbox.get('/app/rentalBorrowRecord/queryRentalItemPage', () => Promise.reject(new Refusal('系统繁忙')))
  await openAs(resident, '/RentalBorrow?id=1&rentalBorrowType=1')
  const again = await page().findByText('重新加载')
  // Registers the normal handlers again, which replaces the failing one before the reload is
  // tapped.
  rentalBorrow(sandbox)
  fireEvent.click(again)
  await waitFor(() => page().getByText('自取'))
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('请选择要租借的物品').value).toBe('电动螺丝刀'))
  await tap('自取')
  await chooseReturnTime()
  await tap('提交')
  await pageOpens('RentalBorrowRecord')
  // Status '3' directly after booking shows that no staff member had to hand the item out.
  expect([borrowings[0].status, stockOf('1')]).toEqual(['3', 3])
  await tap('电动螺丝刀')
  await pageOpens('ScanInbound')
  await tap('是')
  await tap('归还')
  await seeMessage('请上传损坏凭证照片或视频')
  await tap('否')
  await tap('归还')
  await seeMessage('归还成功')
  await pageOpens('RentalBorrowRecord')
  // The return brings the stock from 3 back to 4.
  expect([borrowings[0].status, stockOf('1')]).toEqual(['10', 4])

  // With another community selected, the form must still find the item by its id.
  store.SET_currentCommunity(sandbox.world.communities[3])
  await openApp(`${folder}/RentalBorrow?id=1`)
  await waitFor(() => expect(page().getByPlaceholderText<HTMLInputElement>('请选择要租借的物品').value).toBe('电动螺丝刀'))

  // An unknown id and a missing id must both end in the same message.
  for (const query of ['?id=404', '']) {
    await openApp(`${folder}/RentalBorrow${query}`)
    await waitFor(() => page().getByText('该物品已下架'))
  }
})

test('after a refusal, the entries of staff stay in the form, and a cancelled request has no buttons', async () => {
  const request = borrowings.find(({ itemName, status }) => itemName === '平板拖车' && status === '2')!
  const item = rentalItemsOf(sandbox.world).find(({ itemId }) => itemId === request.rentalItemId)!
  // With no stock left, the sandbox refuses to hand the item out, and the remark typed before that
  // must survive.
  item.remainingStock = 0
  await openAs(staff, `/detail/BorrowOutbound?id=${request.id}`)
  await type('请输入出库备注', '轮子已上油')
  await tap('确认出库')
  await seeMessage(refusalPattern('库存不足，仅剩0件'))
  expect(page().getByPlaceholderText<HTMLTextAreaElement>('请输入出库备注').value).toBe('轮子已上油')

  await waitFor(() => page().getByText('确认出库'))
  // Cancels the request behind the open page, which still shows its button. The tap must not
  // change the status, and the page must then drop the button.
  request.status = '9'
  await tap('确认出库')
  await waitFor(() => expect(page().queryByText('确认出库')).toBeNull())
  expect(request.status).toBe('9')
})

test('after a lost answer and a cancellation, the resident can request the same item again', async () => {
  await openAs(resident, '/rentalList')
  fireEvent.click((await page().findByText('折叠桌')).closest('article')!.querySelector('button')!)
  await pageOpens('RentalBorrow')
  await tap('自取')
  await chooseReturnTime()
  const before = borrowings.length
  const goOnline = goOfflineAfter('/rentalBorrowRecord')
  await tap('提交')
  await awaitNetworkError()
  goOnline()
  // The first booking did reach the sandbox although its answer was lost, so it is the newest
  // entry and can be cancelled here.
  borrowings[0].status = '9'
  ageLostAnswer('borrowing')
  await tap('提交')
  await pageOpens('RentalBorrowRecord')
  // The second tap must create a new booking, not take the cancelled one for its result: '2'
  // stands above '9', and the list has grown by two.
  expect(borrowings.map(({ status }) => status).slice(0, 2)).toEqual(['2', '9'])
  expect(borrowings).toHaveLength(before + 2)
})

test.each(['before', 'after'])('an item is handed out only once, even if the first try arrives %s the second tap', async (arrival) => {
  const request = borrowings.find(({ itemName }) => itemName === '折叠手推车')!
  // Puts the request back to waiting and clears its hand-over, so both runs start from the same
  // state.
  Object.assign(request, { status: '2', outboundTime: undefined, outboundStock: undefined })
  // Counts how often a hand-out takes effect, not how many requests arrive.
  const handOut = vi.fn(body => Object.assign(request, body, { status: '3' }))
  let firstTry: unknown
  sandbox.put('/app/rentalBorrowRecord/outbound', ({ body }) => {
    // In the 'before' run a request takes effect on arrival. In the 'after' run the first one is
    // only kept, and any later one would take effect at once.
    if (arrival === 'before' || firstTry) handOut(body)
    else firstTry = body
  })
  await openAs(staff, `/detail/BorrowOutbound?id=${request.id}`)
  const goOnline = goOfflineAfter('/outbound')
  await tap('确认出库')
  await awaitNetworkError()
  await page().findByText('网络异常，请检查网络')
  goOnline(false)
  shownToast.value = undefined
  await tap('确认出库')
  // The kept request takes effect 1.5 seconds after the second tap. Had that tap sent another
  // request, the count would now be two.
  if (firstTry) await wait(1500).then(() => handOut(firstTry))
  await seeMessage('出库成功')
  goOnline()
  // Puts the normal handlers back in place of this test's own one.
  rentalBorrow(sandbox)
  expect(handOut).toHaveBeenCalledOnce()
})

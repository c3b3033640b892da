/*
 * Follows the care of an empty home from the application to the answer of the property office.
 * `contracts` is the sandbox's own array, so a test can prepare a state by changing a contract,
 * and can read there what the app has sent. The tests share this data: the contract with the id
 * "3" loses its file in the second test and changes its status in the third.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { goBackInSite, topPage } from '@/platform/pages'
import { wait } from '@/platform/timers'
import { store } from '@/store'
import { decideTrusteeship, trusteeshipsOf } from '~/sandbox/features/property/trusteeships'
import { dialogs, openApp, page, signIn, tap } from '~/test/app'
import { loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'

const list = '/pagesProperty/vacant-rooms/vacant-rooms'
const contracts = trusteeshipsOf(sandbox.world)
/**
 * Found by its id, because the first test adds a contract at the front and so shifts the
 * positions.
 */
const running = () => contracts.find(({ id }) => id === '3')!

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => openApp(list))

const applyButton = () => page().getByText('代管申请').closest('button')!
/**
 * Sets the community directly in the store. The user is a tenant in "102" and an owner in "101".
 */
const moveTo = (communityId: string) => store.SET_currentCommunity(sandbox.world.communities.find(({ id }) => id === communityId)!)

test('an owner applies for the care of their home, and this is sent once though its answer got lost; a tenant can\'t apply', async () => {
  const before = contracts.length
  moveTo('102')
  await waitFor(() => expect(applyButton().disabled).toBe(true))
  page().getByText('只有业主才能申请代管')

  moveTo('101')
  await waitFor(() => expect(applyButton().disabled).toBe(false))
  await tap('代管申请')
  await tap('提交')
  await waitFor(() => page().getByText('请选择代管类型'))
  await tap('委托出租')
  fireEvent.click(page().getAllByText('请选择代管周期')[0])
  const days = await waitFor(() => {
    // Vant gives no `tabindex` to disabled days, so these are the days that can be chosen. The
    // test needs at least five, as it taps `days[4]`.
    const days = document.querySelectorAll('.page.top .van-calendar__day[tabindex]')
    expect(days.length).toBeGreaterThan(5)
    return days
  })
  for (const day of [days[1], days[4]]) fireEvent.click(day)
  await tap('确认')
  loseAnswers('/trusteeshipContract', 1)
  await tap('提交')
  await waitFor(() => expect(topPage()!.path).toBe(list.slice(1)))
  // Exactly one contract more: the lost answer neither dropped the application nor sent it twice.
  expect(contracts).toHaveLength(before + 1)
  const { startDate, endDate } = contracts[0]
  expect(contracts[0]).toMatchObject({ houseId: '91', communityId: '101', doorNumber: '3幢1单元1202室', trusteeshipType: '1', status: '0' })
  // From `days[1]` to `days[4]` are three days.
  expect(Date.parse(endDate) - Date.parse(startDate)).toBe(3 * 24 * 3600_000)
  await waitFor(() => expect(page().getByText(startDate).parentElement!.textContent).toBe(`${startDate} 至 ${endDate}`))
})

test('going back closes the contract, but not the list; if there is no contract yet, a message says so', async () => {
  await tap('代管合同')
  await waitFor(() => expect(document.querySelector('.van-image-preview__index')?.textContent).toBe('1 / 2'))
  await wait(600) // a real user needs about this time before they go back
  await goBackInSite()
  await waitFor(() => expect(document.querySelector('.van-image-preview')).toBeNull())
  // The first step back took away only the pictures, so the list is still the top page.
  expect(topPage()!.path).toBe(list.slice(1))

  running().contractFileUrl = ''
  // The file was removed in the sandbox only, so the list has to load again to know it.
  await openApp(list)
  await tap('代管合同')
  await waitFor(() => dialogs().getByText('请联系物业签署并上传'))
})

test('an owner asks to end the care of their home and reads the answer; if the status has changed, the request is refused', async () => {
  const askToCancel = async (reason: string) => {
    const card = (await page().findByText(running().startDate)).closest<HTMLElement>('.application-card')!
    fireEvent.click(within(card).getByText('取消代管'))
    fireEvent.input(await waitFor(() => dialogs().getByRole('textbox')), { target: { value: reason } })
    await tap('确定', dialogs)
  }
  await waitFor(() => page().getAllByText('取消代管'))
  // Changed behind the back of the open page, which still offers to cancel. The server then
  // refuses, and no reason is stored.
  running().status = '0'
  await askToCancel('提前回来')
  await dialogs().findByText(refusalPattern('当前状态不能取消代管'))
  expect(running().cancelReason).toBeUndefined()

  running().status = '1'
  await openApp(list)
  // A reason isn't required: the empty text is sent and stored.
  await askToCancel('')
  await waitFor(() => expect(running()).toMatchObject({ status: '2', cancelReason: '' }))
  await waitFor(() => page().getByText('取消待审核'))
  // Plays the part of the office, which decides on the request.
  decideTrusteeship(sandbox.world, running())
  await openApp(list)
  await waitFor(() => page().getByText('审批意见：同意，请到物业服务中心领取钥匙。'))
})

/*
 * Checks that a decision about a record, such as an approval, a vote or a purchase, is refused if
 * the record has changed since the user read it. Each case of the table shows a record in the app,
 * changes it elsewhere, decides, looks for the marked change and decides again. The cases change
 * the records of one shared sandbox for good, so no two use the same record. The last tests cover
 * changes that a refresh brings, texts that a list shortens, and the message for a change without
 * a description.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { randomBytes } from 'node:crypto'
import { beforeAll, expect, test } from 'vitest'
import { shallowRef } from 'vue'
import { elderSamples } from '@/features/care/careSamples'
import type { CareRequest } from '@/features/care/careRequests'
import { parseAddress, refreshTopPage } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { wait } from '@/platform/timers'
import { borrowingsOf } from '~/sandbox/features/borrowing/rentalBorrow'
import { helpsOf } from '~/sandbox/features/neighbourhood/neighborhoodHelp'
import { mallItemsOf } from '~/sandbox/features/points/pointsMall'
import { vouchersOf } from '~/sandbox/features/points/pointsVouchers'
import { feedbackOf } from '~/sandbox/features/repairs/propertyFeedback'
import { serviceOrdersOf } from '~/sandbox/features/serviceOrders/serviceOrders'
import { votesOf } from '~/sandbox/features/votes/ballotVotes'
import { visitsOf } from '~/sandbox/features/visitors/visits'
import { findModel } from '~/sandbox/features/workflow/processForms'
import { startProcess, userOf } from '~/sandbox/features/workflow/processes'
import { asList } from '@/utils/shapes'
import { dialogs, enterPayPassword, inPage, moveClock, topPath, openApp, page, signIn, tap } from '~/test/app'
import { callFromOtherPhone, sandbox } from '~/test/sandbox'
import { useDecision } from './useDecision'

const { world } = sandbox
/**
 * The records are looked up while the file loads, because the addresses in `cases` need their ids.
 */
const home = world.houses.find(({ userId, approvalStatus }) => userId === '3' && approvalStatus === '0')!
// The case later sets this to 1, so it must start with another value. `borrowerStock` below
// likewise starts at 3 and drops to 1.
home.identity = '2'
const visit = visitsOf(world).find(({ userId, approvalStatus }) => userId === '1' && approvalStatus === '0')!
const borrowing = borrowingsOf(world).find(({ userId, status }) => userId === '1' && status === '2')!
borrowing.borrowerStock = 3
const order = serviceOrdersOf(world).find(({ userId, appointmentStatus }) => userId === '1' && appointmentStatus === '2')!

const member = world.houses.find(({ userId }) => userId === '8')!
const vote = votesOf(world).find(({ id }) => id === '5')!
const process = startProcess(world, findModel('leave')!, userOf('208'), { deptId: '11', formData: { reason: '搬家' }, processUsers: {} })

const help = helpsOf(world).helps.find(({ content }) => content.startsWith('周末想借一把电钻'))!
const complaint = feedbackOf(world).find(({ showType, repairProgress }) => showType === '2' && repairProgress === '1')!
/** The server encrypts the phone number differently in each answer. */
Object.defineProperty(complaint, 'phone', { get: () => randomBytes(64).toString('hex'), set: () => {}, enumerable: true })

const item = mallItemsOf(world).find(({ name }) => name === '东北大米 5kg')!
/**
 * Replaces the whole stored list with a single pending request that has no carer yet. Two calls
 * differ only in the location, so that is the change the user has to see.
 */
const storeCareRequest = (location: string) => {
  const [sample] = elderSamples()
  const serviceInfo = { ...sample.serviceInfo, location }
  setStorage('elderCareServices', [{ ...sample, id: 'EC1', userId: '1', status: 'pending', nurseInfo: undefined, serviceInfo }])
}

/**
 * One kind of decision. The test calls the functions in the order `openDecision`, `change`,
 * `decide`, and then `decide` once more, so `decide` must work again after a refusal.
 */
interface Case {
  name: string
  phone: string
  address: string
  /**
   * Steps that the user takes before the record changes, such as opening a sheet.
   */
  openDecision?: () => Promise<unknown>
  change: () => unknown
  decide: () => Promise<unknown>
  /**
   * Reads the outcome where it is stored, not on the screen. The values before and after are
   * compared with `toBe`, so this returns a simple value that the decision changes.
   */
  decision: () => unknown
  /**
   * Has to be found twice: anywhere on the page before the change, then inside a `.changed`
   * element. So it is a label that stays, or a pattern that fits the old and the new text.
   */
  marked: string | RegExp
  /**
   * Set where the page has to close after the decision.
   */
  leaves?: boolean
}

const cases: Case[] = [{
  name: 'an application for a house',
  phone: '13800000005',
  address: `/pagesSub/house/review/detail?id=${home.id}`,
  // Sent as a request of the resident, while most other cases write into the sandbox directly.
  change: () => callFromOtherPhone('13800000003', 'put', '/app/userHouseInfo', {
    ...home, areaCode: undefined, emergencyPhone: undefined, identity: '1',
  }),
  async decide() {
    await tap('通过')
    await tap('确定')
  },
  decision: () => home.approvalStatus,
  marked: '身份类型',
  leaves: true,
}, {
  name: 'a visitor who wants to come in',
  phone: '13800000005',
  address: `/pagespropertyServices/visitorRegister/review/detail?id=${visit.id}`,
  change: () => (visit.visitorName = '马先生'),
  async decide() {
    await tap('通过')
    await tap('提交')
  },
  decision: () => visit.approvalStatus,
  marked: '访客姓名',
  leaves: true,
}, {
  name: 'a borrowed item that the staff hand out',
  phone: '13800000005',
  address: `/pagespropertyServices/RentalBorrow/detail/BorrowOutbound?id=${borrowing.id}`,
  change: () => callFromOtherPhone('13800000001', 'put', '/app/rentalBorrowRecord', { ...borrowing, borrowerStock: 1 }),
  decide: () => tap('确认出库'),
  decision: () => borrowing.outboundStock,
  marked: '租借数量',
  leaves: true,
}, {
  name: 'an order that a worker accepts',
  phone: '13800000006',
  address: '/pagesOrder/housekeeping-service/order',
  openDecision: () => press('接单', order.title!),
  change: () => (order.address = '滨江区滨江花园9幢101室'),
  // The button on the card has the same text, so the search is limited to the sheet.
  decide: () => tap('接单', sheet),
  decision: () => order.work!.receiveStatus,
  marked: '服务地址：',
}, {
  name: 'a resident who is removed from a house',
  phone: '13800000001',
  address: `/pagesSub/house/detail?houseId=${member.houseId}`,
  change: () => (member.identity = '2'),
  async decide() {
    await tap('解绑')
    await tap('确定', dialogs)
  },
  decision: () => member.isUnbind === '1',
  marked: /租户/,
}, {
  name: 'a vote',
  phone: '13800000001',
  address: `/pagesProperty/ballotVote/detail?id=${vote.id}`,
  // Changes the second option although the user votes for the first: the choice depends on what
  // else is offered.
  change: () => (vote.options[1].content = '全部改为收费车位'),
  async decide() {
    fireEvent.click(page().getAllByRole('radio')[0])
    await tap('确定')
  },
  decision: () => vote.ballots.size,
  marked: '请选择您的投票内容',
}, {
  name: 'a request for leave',
  phone: '13800000005',
  address: `/wflow/instance/instancePreview?instanceId=${process.id}`,
  openDecision: () => tap('同意'),
  // Replaces the record with a copy that has another reason; the reason at the start was 搬家.
  change: () => (process.record = { ...process.record, reason: '出国旅行' }),
  decide: () => tap('确 认'),
  decision: () => process.tasks[0].result,
  marked: '请假事由',
  leaves: true,
}, {
  name: 'a neighbour\'s request for help',
  phone: '13800000001',
  address: `/pagesneighborhood/neighborhoodHelp/detail?id=${help.id}`,
  change: () => (help.content += '，还有梯子'),
  async decide() {
    // Click and check are repeated together until the dialog is there, because a single click may
    // come too early.
    await waitFor(() => {
      fireEvent.click(page().getByText('我来提供帮助'))
      dialogs().getByText('确定')
    })
    await tap('确定', dialogs)
  },
  decision: () => help.helpStatus,
  marked: /^周末想借一把电钻/,
}, {
  name: 'a complaint with an encrypted phone number',
  phone: '13800000005',
  address: `/pagespropertyServices/feedBack/detail?userType=worker&id=${complaint.id}`,
  // Only the description may count as a change. The phone number reads differently each time, so
  // if it counted too, the second decision would be refused as well.
  change: () => (complaint.description = '地下车库 B 区的灯全坏了'),
  decide: () => tap('提交'),
  decision: () => complaint.repairProgress,
  marked: '描述',
  leaves: true,
}, {
  name: 'an item that the user buys with points',
  phone: '13800000001',
  address: '/pagesneighborhood/points/index',
  async openDecision() {
    await page().findByText('1260')
    await press('立即兑换', item.name)
  },
  // The price changes together with the name and the description; `marked` fits the price before
  // and after.
  change: () => Object.assign(item, { name: '东北大米 2kg', description: '小包装', pointsCost: 490 }),
  async decide() {
    // `decide` runs twice, so the keypad of the first run has to be gone before the button is
    // clicked again.
    await waitFor(() => expect(page().queryByRole('group', { name: '数字键盘' })).toBeNull())
    fireEvent.click(await page().findByRole('button', { name: '确认兑换' }))
    await enterPayPassword()
  },
  // A purchase adds a voucher, so the number of vouchers shows whether it went through.
  decision: () => vouchersOf(world).length,
  marked: /^(500|490)$/,
}, {
  name: 'a family to which a carer is sent',
  phone: '13800000005',
  address: '/pagesSub/propertyManage/assignTask/elderlyDetail?id=EC1',
  async openDecision() {
    fireEvent.click(page().getByRole('button', { name: /请选择指派人员/ }))
    await tap('确认')
  },
  // These requests are in the phone's storage, so the change is written there under the same id.
  // `decision` parses the stored list anew.
  change: () => storeCareRequest('滨江花园9幢101室'),
  decide: () => tap('确认派单'),
  decision: () => asList<CareRequest>(getStorage('elderCareServices'))[0].status,
  marked: '家庭住址',
}]

async function press(button: string, text: string) {
  const card = await waitFor(() => {
    const card = [...document.querySelectorAll<HTMLElement>('.page.top article')].find(({ textContent }) => textContent!.includes(text))
    // `waitFor` tries again after an error, so this waits for a list that is still loading.
    if (!card) throw new Error(`no card says ${text}`)
    return card
  })
  fireEvent.click(within(card).getByRole('button', { name: button }))
}
/**
 * A function, because the sheet exists only after the user has opened it.
 */
const sheet = () => within(document.querySelector<HTMLElement>('.page.top .bottom-sheet')!)

beforeAll(async () => {
  setStorage('user:1:integral_expire_popup_shown', { [`101_${new Date().getFullYear()}`]: true })
  // The first location; the case about the carer later replaces it with 滨江花园9幢101室.
  storeCareRequest('滨江花园3幢502室')
  setStorage('careQualifications', [
    { id: 'QA1', userId: '6', status: 'approved', name: '孙阿姨', phone: '13800000006', category: '住家照护', title: '养老护理员' },
  ])
  await openApp()
})

test.each(cases)('the user has to see a change before they can decide: $name', async (
  { phone, address, openDecision, change, decide, decision, marked, leaves },
) => {
  await signIn(phone)
  await openApp(address)
  // The old record has to be on the screen before it changes. Otherwise the page would load the
  // new one straight away and have nothing to mark.
  await page().findAllByText(marked)
  await openDecision?.()
  // Read after `openDecision`, so that only the effect of `decide` is compared.
  const before = decision()
  await change()
  await decide()
  await dialogs().findByText(/请核对后再/)
  await page().findAllByText(marked, { selector: '.changed *' })
  // The refused decision must not have reached the record.
  expect(decision()).toBe(before)
  // Gives the user time to read the change. Without this second, the next decision would be
  // refused too.
  moveClock(1000)
  await decide()
  await waitFor(() => expect(decision()).not.toBe(before))
  if (leaves) await waitFor(() => expect(topPath()).not.toBe(parseAddress(address).path))
})

// Here the page itself shows the change before the user taps, so there is no refusal to warn them.
// A tap that follows too quickly must have no effect.
test('if a record changes while it is on the screen, the user needs time to read the change before they can decide', async () => {
  const other = borrowingsOf(world).find(({ userId, status }) => userId === '2' && status === '2')!
  await signIn('13800000005')
  await openApp(`/pagespropertyServices/RentalBorrow/detail/BorrowOutbound?id=${other.id}`)
  await page().findByText('确认出库')
  other.isHomeDelivery = '1'
  // Loads the changed record into the open page, which marks the difference.
  refreshTopPage()
  await page().findByText('取件方式', { selector: '.changed *' })
  await tap('确认出库')
  // Gives a request that was sent by mistake the time to arrive before the check, and lets the
  // reading pause pass.
  await wait(1000)
  expect(other.outboundStock).toBeUndefined()
  // Adds one to the year in the first four characters and keeps the rest: 2030 becomes 2031.
  other.planReturnTime = `${Number(other.planReturnTime!.slice(0, 4)) + 1}${other.planReturnTime!.slice(4)}`
  // This tap isn't too early, but it finds the new return time and marks it. So the next tap is
  // too early again, and only the one after the second wait hands the item out.
  await tap('确认出库')
  await page().findByText('预计归还时间', { selector: '.changed *' })
  await tap('确认出库')
  await wait(1000)
  expect(other.outboundStock).toBeUndefined()
  await tap('确认出库')
  await waitFor(() => expect(other.outboundStock).toBe(1))
})

test('if a list shortens a text, the user has to read the full text once before they can decide', async () => {
  const listed = { id: '1', content: '帮忙搬家，明天下午…' }
  let content = '帮忙搬家，明天下午三点，两个人'
  const { open, check } = inPage(() => useDecision(shallowRef<typeof listed>(), {
    decisiveFields: { id: false, content: true }, reload: async () => ({ id: '1', content }),
  }))
  // Opens a new copy of the shortened row each time, as a list does after loading again. So what
  // the user has read can't be remembered by the object.
  const decide = () => {
    open({ ...listed })
    return check()
  }
  // The full text differs from the listed one, which ends in an ellipsis, so the first decision is
  // refused.
  await expect(decide()).rejects.toMatchObject({ code: 'CHANGED' })
  await expect(decide()).rejects.toMatchObject({ code: 'CHANGED' }) // the user has had no time to read the change
  moveClock(1000)
  await decide()
  // The new text differs only after the point where the list cuts it off, so the row looks the
  // same. Having read the earlier full text doesn't count for this one.
  content = '帮忙搬家，明天下午三点，五个人'
  await expect(decide()).rejects.toMatchObject({ code: 'CHANGED' })
})

// The reload always answers `over` while the screen says `open`. As `describeChange` returns
// nothing, the general message has to appear.
test('if the user decides too late, the app says that nothing was sent', async () => {
  const record = shallowRef({ id: '1', status: 'open' })
  const { check } = inPage(() => useDecision(record, {
    decisiveFields: { id: false, status: true }, reload: async () => ({ id: '1', status: 'over' }), describeChange: () => undefined,
  }))
  await expect(check()).rejects.toMatchObject({ code: 'CHANGED' })
  await dialogs().findByText('情况有变化，本次操作未提交')
})

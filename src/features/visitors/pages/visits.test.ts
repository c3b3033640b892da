/*
 * Drives the visitor pages through the whole app against the sandbox server: registration, the
 * staff's decision, the check at the gate, and invitations. `open` starts the app, signs a user in
 * and pushes a page; the tests then tap and type, and compare the outcome with `visits`. That list
 * belongs to the sandbox, so tests both read results from it and change records in it to prepare a
 * case. The newest visit is expected at index 0. Where a test needs a special answer, it replaces
 * the sandbox's handler for that path.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { expect, test, vi } from 'vitest'
import dayjs from '@/platform/dayjs'
import { back, push, refreshTopPage, topPage } from '@/platform/pages'
import { scanner } from '@/platform/scanner'
import { wait } from '@/platform/timers'
import { scanQrCode } from '@/services/scan/scan'
import { gateCode } from '@/utils/gateCode'
import { visits as serveVisits, visitsOf } from '~/sandbox/features/visitors/visits'
import { buildingsOf } from '~/sandbox/ground/buildings'
import { messagesOf } from '~/sandbox/ground/messages'
import { Refusal } from '~/sandbox/http'
import { chooseRoom, dialogs, awaitNetworkError, ageLostAnswer, openApp, page, signIn, tap, type } from '~/test/app'
import { callFromOtherPhone, goOfflineAfter, loseAnswers, sandbox } from '~/test/sandbox'

/**
 * Starts with a slash, while `topPage().path` has none, so `awaitPath` adds one before it
 * compares.
 */
const folder = '/pagespropertyServices/visitorRegister'
/**
 * Each id is also the last digit of the user's phone number in `open`, so it must be a single
 * digit to give a number of 11 digits.
 */
const [resident, staff] = ['1', '5']
/**
 * The server answers from this same list: a status set here shows up at the next scan.
 */
const visits = visitsOf(sandbox.world)

async function open(path: string, userId = resident) {
  await openApp()
  await signIn(`1380000000${userId}`)
  await push(path)
}
const awaitPath = (path: string) => waitFor(() => expect(`/${topPage()!.path}`).toBe(path))
const field = (placeholder: string) => page().getByPlaceholderText<HTMLInputElement>(placeholder)
const awaitMessage = (text: string) => waitFor(() => dialogs().getByText(text))
/**
 * `find` returns the first match, so this relies on new messages being put at the front of the
 * list.
 */
const latestPath = (userId: string) => messagesOf(sandbox.world).find(message => message.userId === userId)!.path!

async function typePlate(plate: string) {
  fireEvent.click(field('请填写车牌号'))
  for (const key of plate) {
    // The lookup and the click are repeated together until the key exists, because the keypad may
    // still be opening or changing its keys. `waitFor` stops after the first click that works, so
    // no key is typed twice.
    await waitFor(() => fireEvent.click(within(document.querySelector<HTMLElement>('.page.top .keys')!).getByText(key)))
  }
  fireEvent.click(document.querySelector('.page.top .van-popup .van-button')!)
}

async function scan(id: string) {
  // Replaces the camera by a scanner that returns the gate code of this visit at once. The rest of
  // the way, from the code to the page, is the app's own.
  scanner.replace({ scan: async () => ({ result: gateCode('visitor', id), scanType: 'QR_CODE' }) })
  await scanQrCode()
  // After an earlier scan the path may match at once, so callers go on to wait for a text of the
  // new check.
  await awaitPath(`${folder}/verifyqrcode`)
}

test('the form keeps its entries after a refusal, and sends no number plate if visitors can\'t park in the community', async () => {
  await open(`${folder}/visitorRegister`)
  await waitFor(() => expect(field('请填写访客姓名').value).toBe('王晓梅'))
  field('请选择房屋').click()
  await awaitMessage('请选择小区')
  // No community is chosen yet, so the plate must not be in the stored data. It fills the field
  // once a room is chosen.
  expect(JSON.stringify(localStorage)).not.toContain('浙A8K21M')
  await chooseRoom('江畔云庭', '5幢', '803室')
  expect(field('请填写车牌号').value).toBe('浙A8K21M')
  await type('请填写来访事由', '送生日蛋糕')
  // Refuses every request and uses the received plate as the message, so the dialog reveals what
  // was sent. An empty plate is falsy and gives 系统繁忙 instead.
  sandbox.post('/app/userCommunityVisitorRecord', ({ body }) => {
    throw new Refusal(body.visitLicensePlate || '系统繁忙')
  })
  await typePlate('浙AA12345')
  await tap('提交')
  await awaitMessage('浙AA12345')
  fireEvent.click(page().getByLabelText('清除车牌号'))
  await tap('提交')
  await awaitMessage('系统繁忙')
  serveVisits(sandbox)
  // The app is opened again next, so the entries must have reached the storage first.
  await waitFor(() => expect(JSON.stringify(localStorage)).toContain('送生日蛋糕'))

  await open(`${folder}/visitorRegister`)
  await waitFor(() => expect(field('请填写来访事由').value).toBe('送生日蛋糕'))
  await chooseRoom('金桂花园', '1幢', '302室')
  expect(page().queryByPlaceholderText('请填写车牌号')).toBeNull()
  await tap('提交')
  await awaitMessage('已提交，审核通过后凭通行证到访')
  expect(visits[0]).toMatchObject({ communityId: '102', visitHouse: '1幢302室', visitLicensePlate: '', approvalStatus: '0' })
})

test('staff approve a visit, and see at the gate whether its pass is valid', async () => {
  const { id: houseId } = buildingsOf(sandbox.world).find(({ communityId, door }) => communityId === '102' && door === '1幢302室')!
  const visit = { communityId: '102', houseId, visitorName: '王晓梅', visitTime: dayjs().format('YYYY-MM-DD') }
  // The request comes from the resident's phone, so the staff's app can learn of it only from the
  // server.
  await callFromOtherPhone('13800000001', 'POST', '/app/userCommunityVisitorRecord', visit)
  await open(`${folder}/review/review`, staff)
  await push(latestPath(staff))
  await tap('提交')
  await waitFor(() => page().getByText('请选择审核结果'))
  await tap('拒绝')
  await tap('提交')
  await waitFor(() => page().getByText('请填写审核事由'))
  await type('请填写审核事由', '当天封闭施工')
  // The decision changes after a reason for the rejection was typed. That reason must not be
  // saved, so `approvalReason` is expected to be empty below.
  await tap('通过')
  // Goes back to the list before the server handles the decision. The answer then arrives after
  // the page was left, and the app must still show the message without going back a second time.
  serveVisits({ ...sandbox, put: (path, handler) => sandbox.put(path, call => back().then(() => handler(call))) })
  await tap('提交')
  await awaitMessage('审核成功')
  await awaitPath(`${folder}/review/review`)
  expect(visits[0]).toMatchObject({ approvalStatus: '1', approvalReason: '', approverName: '刘管家' })

  await open(`${folder}/visitorRecord`)
  await tap('听澜雅苑 2幢1单元602室')
  await awaitMessage('仅对已通过的访客记录进行详情查看')
  await tap('金桂花园 1幢302室')
  // The message's path includes a query, which `topPage()` keeps apart from the path, so the id is
  // compared separately.
  await awaitPath(latestPath(resident).split('?')[0])
  expect(topPage()!.query.id).toBe(visits[0].id)
  page().getByAltText('二维码')

  await open(`${folder}/review/review`, staff)
  await scan(visits[0].id)
  await waitFor(() => page().getByText('已通过'))
  visits[0].approvalStatus = '2'
  await scan(visits[0].id)
  await waitFor(() => page().getByText('审核未通过'))
  visits[0].approvalStatus = '1'
  const day = visits[0].visitTime
  visits[0].visitTime = dayjs().subtract(1, 'day').format('YYYY-MM-DD')
  await scan(visits[0].id)
  await waitFor(() => page().getByText(new RegExp(visits[0].visitTime)))
  // A visit dated yesterday gets no warning. This check counts only after the date is visible,
  // because before that the warning would be absent anyway.
  expect(page().queryByText('到访日期已过')).toBeNull()
  visits[0].visitTime = '2026-11-02'
  await scan(visits[0].id)
  await waitFor(() => page().getByText('到访日期已过'))
  visits[0].visitTime = day
  await scan('404')
  await awaitMessage('访客记录不存在')
  await awaitPath(`${folder}/verifyqrcode`)
  // There is no visit 404, so 已通过 can only come from the earlier check, which is on top again
  // after the failed one was left.
  await waitFor(() => page().getByText('已通过'))
  // If a record doesn't exist, some servers return null and no error.
  sandbox.get('/app/userCommunityVisitorRecord/:id', () => null)
  await scan('405')
  await awaitMessage('记录不存在')
})

test('staff read that their decision was saved, though the server\'s answer got lost', async () => {
  visits[0].approvalStatus = '0'
  await open(`${folder}/review/review`, staff)
  await push(`${folder}/review/detail`, { id: visits[0].id })
  await tap('通过')
  // Set just before the tap, so that the one lost answer belongs to the decision and not to the
  // loading of the visit.
  loseAnswers('/userCommunityVisitorRecord', 1)
  await tap('提交')
  await awaitMessage('审核成功')
})

test('a decision sends the whole visit to the server, though the page has only the short record from the list', async () => {
  Object.assign(visits[0], { approvalStatus: '0', visitorName: '苏姐一家', visitLicensePlate: '', visitReason: '', approverName: '刘管家' })
  let asked = 0
  const decided = vi.fn()
  // `asked++` gives 0 for the first request, which never gets an answer, and the page is left with
  // the list's record. Only a second request, made for the decision, returns the whole visit.
  sandbox.get('/app/userCommunityVisitorRecord/:id', () => asked++ ? visits[0] : new Promise(() => {}))
  sandbox.put('/app/userCommunityVisitorRecord', ({ body }) => decided(body))
  await open(`${folder}/review/review`, staff)
  await tap('苏姐一家')
  await waitFor(() => expect(asked).toBe(1))
  await tap('通过')
  await tap('提交')
  await waitFor(() => expect(decided).toHaveBeenCalled())
  expect(decided).toHaveBeenCalledWith(expect.objectContaining({ approvalStatus: '1', approverName: '刘管家' }))
})

test.each([
  ['at the gate', 'verifyqrcode', staff], ['for its poster', 'detail', resident],
])('an invitation is loaded only once %s, even if the page is shown again before or after the answer', async (_, name, userId) => {
  let checks = 0
  // Will hold the function that answers the latest request, so the test chooses the moment of the
  // answer.
  let answer = () => {}
  sandbox.get('/app/visitorInvitation/:id', () => {
    checks++
    return new Promise(resolve => (answer = () => resolve({ visitorName: '苏姐一家', visitorDate: '2026-11-02' })))
  })
  await open(`/pagespropertyServices/visitorInvitation/myInvitation/${name}?id=1`, userId)
  await waitFor(() => expect(checks).toBe(1))
  // The first round shows the page again while the answer is pending and then sends it; the second
  // shows the page again after the answer. The waits give an unwanted second request time to be
  // counted.
  for (const next of [answer, () => {}]) {
    refreshTopPage()
    await wait(200)
    next()
    await wait(200)
  }
  expect(checks).toBe(1)
})

// Each row has the days from today and the expected warning. Unlike a visit at the gate, an
// invitation dated yesterday already counts as past.
test.each([[-1, '到访日期已过'], [0, undefined], [3, undefined]])(
  'the gate reads about an invitation for %i days from now: %s, because guests may come before the day', async (days, warning) => {
    const visitorDate = dayjs().add(days, 'day').format('YYYY-MM-DD')
    sandbox.get('/app/visitorInvitation/:id', () => ({ visitorName: '苏姐一家', visitorDate }))
    await open('/pagespropertyServices/visitorInvitation/myInvitation/verifyqrcode?id=1', staff)
    await waitFor(() => page().getByText(visitorDate))
    // Without an alert, `?.` turns the null of `queryByRole` into `undefined`, the value in the
    // table.
    expect(page().queryByRole('alert')?.textContent).toBe(warning)
  },
)

test('an invitation asks for the number plate if visitors can park, even if only the community\'s record says so', async () => {
  const [home] = sandbox.world.houses
  // Removes the house's own answer, so that the community's record is the only source left.
  home.isTemporaryParking = undefined
  await openApp()
  await signIn('13800000001')
  await push('/pagespropertyServices/visitorInvitation/visitorInvitation')
  await waitFor(() => field('如有驾车，请填写车牌号码'))
})

test('even an old pass shows its code, and the page doesn\'t load the visit, because the server could count that as a use', async () => {
  // The pass must be approved, because the list of records opens no others.
  const pass = visits.find(({ userId, approvalStatus }) => userId === resident && approvalStatus === '1')!
  pass.visitTime = '2024-05-01'
  const read = vi.fn()
  sandbox.get('/app/userCommunityVisitorRecord/:id', read)
  await open(`${folder}/visitorRecord`)
  await tap(/2024-05-01/)
  await waitFor(() => page().getByAltText('二维码'))
  expect(read).not.toHaveBeenCalled()
})

test('after a rejection the same request can be sent again, though the first answer got lost', async () => {
  await open(`${folder}/visitorRegister`)
  await chooseRoom('金桂花园', '1幢', '302室')
  const before = visits.length
  const goOnline = goOfflineAfter('/userCommunityVisitorRecord')
  await tap('提交')
  await awaitNetworkError()
  goOnline()
  // The first request did reach the server. Its visit is rejected here, so it can't stand for the
  // second request, and a new visit has to be made.
  visits[0].approvalStatus = '2'
  ageLostAnswer('visit')
  await tap('提交')
  await awaitMessage('已提交，审核通过后凭通行证到访')
  // One visit is from the request whose answer got lost, the other from the repeated one.
  expect(visits).toHaveLength(before + 2)
})

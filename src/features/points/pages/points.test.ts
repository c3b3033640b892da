/*
 * Drives the points pages through the rendered app against the sandbox server, then checks both
 * what the user sees and what the sandbox's world holds. The tests share that world, so balances
 * and vouchers carry over and the order of the tests matters: the first expects fixed numbers,
 * while later ones mostly compare with a balance read beforehand. A test may replace an endpoint
 * or lose its answers, and the hook after each test registers the usual endpoints again. Some
 * tests near the end sign in as other users, so those after them sign in again.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { dictUtil } from '@/api/dictUtil'
import { countUserChange } from '@/api/userChanges'
import { refreshTopPage, topPage } from '@/platform/pages'
import { position } from '@/platform/position'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'
import { keepCommunityToday } from '@/services/session/communityDistance'
import { store } from '@/store'
import { userKey } from '@/store/userKey'
import { addPoints, points, pointsOf } from '~/sandbox/features/points/points'
import { mallItemsOf, pointsMall } from '~/sandbox/features/points/pointsMall'
import { vouchersOf } from '~/sandbox/features/points/pointsVouchers'
import { questionActivities } from '~/sandbox/features/points/questionActivities'
import { dailyCheckIn } from '~/sandbox/features/points/signIn'
import { FullAnswer, pageOf, Refusal } from '~/sandbox/http'
import { dialogs, enterPayPassword, collectToasts, moveClock, openApp, page, signIn, tap, type } from '~/test/app'
import { delayAnswers, goOfflineAfter, loseAnswers, refusalPattern, sandbox } from '~/test/sandbox'

const folder = '/pagesneighborhood/points'
const noticeKey = 'user:1:integral_expire_popup_shown'
/**
 * Reads the balance from the sandbox's world and not from the page, so that a test can compare the
 * two.
 */
const balance = (userId = '1', communityId = '101') => pointsOf(sandbox.world, { userId, communityId })

beforeAll(async () => {
  await openApp()
  await signIn()
})
beforeEach(() => {
  const year = new Date().getFullYear()
  // Marks this year's expiry notice as already shown in both communities; otherwise it could cover
  // the page when the tests run in December.
  setStorage(noticeKey, { [`101_${year}`]: true, [`102_${year}`]: true })
  store.SET_currentCommunity(sandbox.world.communities[0])
  keepCommunityToday() // Otherwise the app would ask whether to switch to a nearer community.
})
afterEach(() => {
  // Brings back the real date even if the test that fakes it has failed halfway.
  vi.useRealTimers()
  // Registers the usual handlers over those that a test has replaced. It doesn't reset the
  // balances.
  for (const addCalls of [points, pointsMall, questionActivities, dailyCheckIn]) addCalls(sandbox)
})

async function checkInToday() {
  const button = () => page().getByRole<HTMLButtonElement>('button', { name: '立即签到' })
  // The button is disabled at first, so the click has to wait until the page accepts a check-in.
  await waitFor(() => expect(button().disabled).toBe(false))
  fireEvent.click(button())
}

/**
 * Limits the queries to one item's article, because texts such as "立即兑换" appear on several cards.
 */
const card = (name: string) => page().findByText(name).then(title => within(title.closest('article')!))

test('a user chooses which points pay for goods; if the answer gets lost, they pay only once and see no error', async () => {
  await openApp(`${folder}/index`)
  // The starting balance. The rice costs 500 points, which leaves the 760 expected below.
  await waitFor(() => page().getByText('1260'))
  fireEvent.click((await card('不锈钢保温杯')).getByText('库存不足'))
  await dialogs().findByText('库存不足')
  await tap('加载更多')
  fireEvent.click((await card('扫地机器人')).getByText('立即兑换'))
  await page().findByText('积分不足，无法兑换')
  expect(page().getByRole<HTMLButtonElement>('button', { name: '确认兑换' }).disabled).toBe(true)
  await tap('取消')

  const toasts = collectToasts()
  loseAnswers('/points/exchange', 1)
  // One such voucher exists from the start, so 2 at the end means a single exchange and 3 would
  // mean that the user has paid twice.
  const bought = () => vouchersOf(sandbox.world).filter(({ itemName }) => itemName === '东北大米 5kg').length
  const openRice = async () => fireEvent.click((await card('东北大米 5kg')).getByText('立即兑换'))
  const payers = () => within(page().getByRole('radiogroup'))
  await openRice()
  await tap(/^志愿积分/, payers)
  await tap('取消')
  await openRice()
  // The volunteer points chosen before the cancellation must not be remembered: the reopened popup
  // starts with daily points again.
  await waitFor(() => payers().getByRole('radio', { name: /^日常积分/, checked: true }))
  await tap(/^志愿积分/, payers)
  // The popup already shows what will remain of the chosen category: 610 volunteer points minus
  // 500.
  await page().findByText('110')
  fireEvent.click(page().getByRole('button', { name: '确认兑换' }))
  await enterPayPassword()
  await dialogs().findByText('兑换成功')
  await waitFor(() => page().getByText('760'))
  expect([balance(), pointsOf(sandbox.world, { userId: '1' }, 'volunteer'), bought()]).toEqual([760, 110, 2])
  // The lost answer must stay hidden from the user, so no toast may mention the network.
  expect(toasts.join()).not.toContain('网络')
})

test('an exchange spends only points of the category that the user has confirmed; if these are gone, it fails', async () => {
  // Put at the front of the list, so its card shows without loading more. Either category can pay
  // the 40 points.
  mallItemsOf(sandbox.world).unshift({ id: 'apron', name: '围裙', pointsCost: 40, categoryCodes: 'daily,volunteer', communityId: '101' })
  const ofKind = (category: string) => pointsOf(sandbox.world, { userId: '1' }, category)
  const [daily, volunteer] = ['daily', 'volunteer'].map(ofKind)
  await openApp(`${folder}/index`)
  await waitFor(() => page().getByText(String(balance())))
  fireEvent.click((await card('围裙')).getByText('立即兑换'))
  fireEvent.click(await page().findByRole('button', { name: '确认兑换' }))
  await page().findByLabelText('数字键盘')
  // Takes away all daily points while the keypad is open. The first test has left 110 volunteer
  // points, enough for the 40, so the exchange fails only if the confirmed category is kept.
  addPoints(sandbox.world, { userId: '1' }, -daily, '在另一部手机上兑换')
  refreshTopPage()
  // The reload must have reached the page before the password is entered, so that the page knows
  // of the new balance and still sends the confirmed category.
  await waitFor(() => page().getByText(String(volunteer), { selector: '.total' }))
  await enterPayPassword()
  await dialogs().findByText(refusalPattern('积分不足'))
  expect(ofKind('volunteer')).toBe(volunteer)
  // Gives the daily points back, because the later tests spend from the same balance.
  addPoints(sandbox.world, { userId: '1' }, daily, '退回')
})

test('a gift of points must be within the limits and needs the payment password; it is sent once though its answer got lost', async () => {
  await openApp(`${folder}/index`)
  await tap('积分转赠')
  await page().findByText(/最高转赠积分 500/)
  await type('请输入转赠用户的手机号码', '13800000002')
  await type('请输入原因', '谢谢你修好了路灯')
  const before = balance()
  // One amount for each rule: a fraction, a negative number, one below the minimum and one just
  // above the maximum of 500.
  for (const [amount, mistake] of [
    ['1.5', '转赠积分必须为整数'], ['-20', '转赠积分不能低于最低限制'], ['9', '转赠积分不能低于最低限制'], ['501', '转赠积分不能超过最高限制'],
  ]) {
    await type('请输入', amount)
    await tap('确认转赠')
    await page().findByText(mistake)
  }

  loseAnswers('/transferToUser', 1)
  await type('请输入', '50')
  await tap('确认转赠')
  await dialogs().findByText('确认向用户 13800000002 转赠 50 积分？')
  await tap('确定', dialogs)
  await enterPayPassword()
  // The answer got lost, so the app finds a matching record and asks whether it is this gift.
  // Answering yes ends the gift without sending it again.
  await dialogs().findByText(/谢谢你修好了路灯，50 积分”的记录/)
  await tap('是的', dialogs)
  await dialogs().findByText('转赠成功')
  // The receiver had no points before, so 50 proves one transfer; two would give 100.
  expect([balance(), balance('2')]).toEqual([before - 50, 50])
  await waitFor(() => page().getByText(String(before - 50)))
})

/**
 * Stops before the confirmation. The 60 points match the default amount of `give`.
 */
async function fillInGift() {
  await openApp(`${folder}/index`)
  await tap('积分转赠')
  await type('请输入转赠用户的手机号码', '13800000002')
  await type('请输入原因', '谢谢')
  await type('请输入', '60')
}
/**
 * Doesn't type the amount: it only expects it in the dialog, so it must equal what the form holds.
 */
async function give(amount = 60) {
  await tap('确认转赠')
  await dialogs().findByText(`确认向用户 13800000002 转赠 ${amount} 积分？`)
  await tap('确定', dialogs)
  await enterPayPassword()
}

test('if a gift has arrived though the app showed an error, the next try finds it and doesn\'t send it again', async () => {
  await fillInGift()
  const [giverPoints, receiverPoints] = [balance(), balance('2')]
  // The transfer still reaches the server, but then the connection stays down until `goOnline` is
  // called. The app therefore can't look for the gift in the records and has to show an error.
  const goOnline = goOfflineAfter('/transferToUser')
  await give()
  await dialogs().findByText('网络异常，请检查网络')
  await waitFor(() => page().getByText('确认转赠'))
  goOnline()
  await give()
  await tap('是的', dialogs)
  await dialogs().findByText('转赠成功')
  // The form is emptied only after success, so this also waits for the end of the second try.
  await waitFor(() => expect(page().getByPlaceholderText<HTMLTextAreaElement>('请输入原因').value).toBe(''))
  // Two tries, but the 60 points have moved only once.
  expect([balance(), balance('2')]).toEqual([giverPoints - 60, receiverPoints + 60])
})

test('if a gift fails and the user then spends as many points elsewhere, the app asks whether that was the gift', async () => {
  // The gift from the test before this one needs a moment until it is in the list.
  await new Promise(resolve => setTimeout(resolve, 500))
  await fillInGift()
  // This handler books no transfer, so the gift has really failed, unlike in the test before.
  sandbox.post('/app/integral/transferToUser', () => new FullAnswer({ toJSON: () => null }))
  await give()
  await dialogs().findByText('网络请求失败')
  await waitFor(() => page().getByText('确认转赠'))
  // The same amount as the failed gift, so the number alone can't tell the app whether this entry
  // is that gift.
  addPoints(sandbox.world, { userId: '1' }, -60, '兑换商品券：购物袋')
  // Brings back the real transfer for the next try. The balances are read after the 60 points are
  // gone, so only the second gift can change them.
  points(sandbox)
  const [giverPoints, receiverPoints] = [balance(), balance('2')]
  // A different amount must not hide the open question about the 60 points from the first try.
  await type('请输入', '70')
  await give(70)
  await dialogs().findByText(/已有“兑换商品券：购物袋，60 积分”/)
  // Vant sets this class on the body while a toast blocks clicks. If it stayed, the user couldn't
  // answer the question.
  expect(document.body.classList).not.toContain('van-toast--unclickable')
  await tap('不是', dialogs)
  await dialogs().findByText('转赠成功')
  expect([balance(), balance('2')]).toEqual([giverPoints - 70, receiverPoints + 70])
})

test('the message that a gift or an exchange has succeeded stays visible, even if the page can\'t load its data again', async () => {
  const loadedPaths = ['integral/getUserIntegral', 'integral/getUserIntegralByIntegralCategory', 'points/item/list']
  // Serves as the handler of the transfer and of the exchange, so the page loads normally until
  // one of them succeeds, and each later load is refused.
  const failToLoadAgain = () => loadedPaths.forEach(path => sandbox.get(`/app/${path}`, () => {
    throw new Refusal('系统繁忙')
  }))
  const toasts = collectToasts()
  const expectLastToast = async (word: string) => {
    await waitFor(() => expect(toasts).toContain(word))
    // Waits until the failed reload has shown its notice. Only then does the next check prove that
    // no other toast has followed the success message.
    await waitFor(() => expect(document.querySelector('.page.top .page-error-notice')).not.toBeNull())
    expect(toasts.at(-1)).toBe(word)
  }
  sandbox.post('/app/integral/transferToUser', failToLoadAgain)
  await fillInGift()
  await give()
  await expectLastToast('转赠成功')

  // The first half has left the loads failing, so they must work again before the page can open
  // for the exchange.
  for (const addCalls of [points, pointsMall]) addCalls(sandbox)
  sandbox.post('/app/points/exchange', failToLoadAgain)
  await openApp(`${folder}/index`)
  fireEvent.click((await card('洗衣液 2kg')).getByText('立即兑换'))
  fireEvent.click(await page().findByRole('button', { name: '确认兑换' }))
  await enterPayPassword()
  await expectLastToast('兑换成功')
})

// The card needs both the points and the dictionary with the names of the categories, so each is
// lost in turn.
test.each(['integral/getUserIntegral', 'getAllDictByDictType?dictType=integral_category'])(
  'after two lost answers to "%s", the missing points appear by themselves', async (path) => {
    // With a cached dictionary the app might not request it, and then no answer could get lost.
    dictUtil.clearAllDictCache()
    loseAnswers(path, 2)
    await openApp(`${folder}/index`)
    await page().findByText(String(balance()), { selector: '.total' })
    await waitFor(() => expect(document.querySelector('.page.top .points-card li')!.textContent).toMatch(/^日常积分\d+$/))
  },
)

test('if only the total can\'t be loaded again, the last one stays until the user changes something', async () => {
  await openApp(`${folder}/index`)
  const total = await page().findByText(String(balance()), { selector: '.total' })
  sandbox.get('/app/integral/getUserIntegral', () => {
    throw new Refusal('系统繁忙')
  })
  async function readAfterReload() {
    refreshTopPage()
    // An unchanged text gives `waitFor` nothing to wait for, so the reload simply gets half a
    // second.
    await new Promise(resolve => setTimeout(resolve, 500))
    return total.textContent
  }
  expect(await readAfterReload()).toBe(String(balance()))
  // From now on the old total may be wrong, so the page shows "--" instead of keeping it.
  countUserChange()
  expect(await readAfterReload()).toBe('--')
})

test('every page shows the points in the chosen community, even if the user\'s house is in another one', async () => {
  // Community 102, while the user's house stays in another one.
  store.SET_currentCommunity(sandbox.world.communities[1])
  await openApp(`${folder}/signIn`) // Menus open the page without an id.
  await checkInToday()
  await page().findByText('签到成功')
  await waitFor(() => page().getByText('今日已签到'))
  await openApp(`${folder}/details`)
  await page().findByText('主题活动：金桂花园赏桂会')
  for (const address of [`${folder}/details`, `${folder}/index`, '/pages/mime/mime']) {
    await openApp(address)
    // The balance may appear more than once on a page, and `getByText` would fail on that.
    await waitFor(() => page().getAllByText(String(balance('1', '102'))))
  }
})

test('a user who has moved finds the points in their former community beside new ones, and keeps their present house', async () => {
  addPoints(sandbox.world, { userId: '1', communityId: '104' }, 35, '旧小区签到')
  // Looking at the points of another community must not switch the house, so it is compared
  // afterwards.
  const { houseId } = store.currentHouse
  await openApp(`${folder}/details`)
  await page().findAllByText('每日签到')
  await tap('查看翠湖新邨')
  await page().findByText('旧小区签到')
  expect(store.currentHouse.houseId).toBe(houseId)
  await tap('查看江畔云庭')
  await page().findAllByText('每日签到')
})

test('if the answer to the daily check-in gets lost, the page still shows that it has succeeded', async () => {
  // An earlier test has already checked in. Without the removal, its stored date could satisfy the
  // last check here.
  removeStorage(userKey('signInDate'))
  loseAnswers('/integerSignActivity/sign', 1)
  await openApp(`${folder}/signIn?id=9101`)
  await checkInToday()
  await page().findByText('签到成功')
  expect(getStorage(userKey('signInDate'))).not.toBe('')
})

test('in the daily quiz a choice opens the next question; the results show though the server\'s answer got lost', async () => {
  const choose = async (...letters: string[]) => {
    for (const letter of letters) await tap(new RegExp(`^${letter}\\.`))
  }
  const number = (text: string) => waitFor(() => expect(page().getByText(/^第/).textContent).toContain(`${text}/5`))
  const answer = async () => {
    await tap('提示')
    // Cuts off the three characters of "答案：", so "答案：A,C" gives the letters A and C.
    const letters = (await page().findByText(/^答案：/)).textContent!.slice(3).split(',')
    // Taps the letters in reverse, C before A, so the score also shows that the order of the
    // choices doesn't matter.
    await choose(...letters.reverse())
    // A question with one right option moves on by itself, but one with several needs the button.
    if (page().queryByText('（多选）')) await tap(/^(下一题|完成)$/)
  }
  await openApp(`${folder}/question?id=q101`)
  await number('1')
  await tap('下一题')
  await dialogs().findByText('请先回答当前题目')
  loseAnswers('/submitAnswer', 1)
  const before = balance()
  for (const place of ['1', '2', '3', '4', '5']) {
    await number(place)
    await answer()
  }
  await dialogs().findByText('答题完成')
  // The answers are counted once although the server's reply got lost.
  expect(balance()).toBe(before + 15)

  await openApp(`${folder}/questActive`)
  await tap('已完成')
  await number('1')
  // Finished questions offer no hint any more, and the right options are marked instead.
  expect(page().queryByText('提示')).toBeNull()
  expect(page().getAllByLabelText('正确').length).toBeGreaterThan(0)
})

test('the questions stay the same while a user answers them, though the server sends others at each call', async () => {
  // Counts the calls of the list. Each call returns a question with a new id and text, so a
  // replaced question would be visible.
  let draws = 0
  const draw = () => ({
    questionBankId: String(++draws), questionContent: `抽到的第${draws}道`, questionOptionList: [{ optionCode: 'A', optionContent: '对' }],
  })
  sandbox.get('/app/integerQuestionActivity/list', () => pageOf([{ id: 'q', dayQuestionNumber: 1, randomQuestions: [draw()] }], {}))
  sandbox.post('/app/integerQuestionActivity/submitAnswer', () => {
    throw new Refusal('系统繁忙')
  })
  await openApp(`${folder}/question?id=q`)
  await tap('A.对')
  await dialogs().findByText('提交失败，请重试')
  // Until the list has been requested a second time, seeing the first question still there would
  // prove nothing.
  await waitFor(() => expect(draws).toBeGreaterThan(1))
  page().getByText(/抽到的第1道/)

  const toasts = collectToasts()
  // An empty list tells the app nothing about whether the answers have arrived, so it must not
  // report success.
  sandbox.get('/app/integerQuestionActivity/list', () => pageOf([], {}))
  await tap('完成')
  await waitFor(() => expect(toasts.join()).toMatch(/提交失败，请重试|答题完成/))
  expect(toasts).not.toContain('答题完成')
})

test('in December a notice says how many points expire at the end of the year; it shows only once', async () => {
  const open = async (date: string) => {
    vi.setSystemTime(date)
    await openApp(`${folder}/index`)
    await waitFor(() => page().getByText(String(balance())))
  }
  removeStorage(noticeKey)
  const year = new Date().getFullYear()
  // Only `Date` is faked. The timers stay real, so `waitFor` and the delays in this test keep
  // working.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${year - 1}-06-01T12:00:00`) })
  // Added with a date in the previous year, so that these points are due to expire at the end of
  // this year.
  addPoints(sandbox.world, { userId: '1' }, 9000, '年度奖励')
  await open(`${year}-11-30T12:00:00`)
  expect(getStorage(noticeKey)).toBe('')
  // Holds the answer back until the user has left the page. A notice that arrives too late must
  // not count as shown, so the next visit still has to show it.
  const letThrough = delayAnswers('/getYearEndExpiringIntegralTotal')
  await open(`${year}-12-01T12:00:00`)
  await openApp(`${folder}/questActive`)
  letThrough()
  // Gives the late answer time to do harm before the page opens again.
  await new Promise(resolve => setTimeout(resolve, 300))
  await open(`${year}-12-01T12:00:00`)
  await tap('我知道了')
  await open(`${year}-12-02T12:00:00`)
  expect(page().queryByText('积分即将过期提醒')).toBeNull()
})

test('the practice quiz keeps its answers and its score on the phone', async () => {
  await openApp(`${folder}/qaPages`)
  await tap('B. 厨余垃圾')
  await tap('A. 停放电动车')
  // The first choice is right and the second wrong, so only 5 points are added.
  await tap('提交答案')
  await dialogs().findByText('回答正确！获得5积分')
  // Opening the page again shows that the answers and the score come from the phone's storage.
  await openApp(`${folder}/qaPages`)
  await page().findByText('回答错误，正确答案是C')
  expect(page().getByText(/^已获得积分/).textContent).toBe('已获得积分：5')
  await tap('提交答案')
  await dialogs().findByText('没有新的答案需要提交')
  expect(topPage()!.path).toBe('pagesneighborhood/points/qaPages')
})

test('a user can check in today though the earlier days can\'t be loaded', async () => {
  // User 1 has already checked in today in the tests above, so another user is needed.
  await signIn('13800000002')
  sandbox.get('/app/integerSignActivity/signRecords', () => {
    throw new Refusal('系统繁忙')
  })
  await openApp(`${folder}/signIn?id=9101`)
  await checkInToday()
  await page().findByText('签到成功')
})

test('a user without a community is led to the page where they can choose one, and still sees points from a neighbour', async () => {
  // Without a position the app can't find a community nearby, so the user really has none.
  position.replace({ isOn: async () => false, openSettings: async () => {}, locate: () => Promise.reject(new Error('off')) })
  await signIn('13800000004')
  await openApp(`${folder}/index`)
  await tap('积分明细')
  await dialogs().findByText('请先选择小区')
  await tap('我知道了', dialogs)
  await waitFor(() => expect(topPage()!.path).toBe('pagesSub/house/house-select/houseSelectPage'))
  // The points arrive in community 102 although this user hasn't chosen any community.
  addPoints(sandbox.world, { userId: '4', communityId: '102' }, 30, '王晓梅转赠：谢谢帮忙')
  await openApp(`${folder}/details`)
  await page().findByText('王晓梅转赠：谢谢帮忙')
  await page().findByText('30', { selector: '.total' })
})

test('after an exchange that only seemed to fail, a user who has fetched the goods can exchange points for them again', async () => {
  await signIn()
  const bags = () => vouchersOf(sandbox.world).filter(({ itemName }) => itemName === '棉麻环保购物袋')
  async function exchange() {
    await openApp(`${folder}/index`)
    fireEvent.click((await card('棉麻环保购物袋')).getByText('立即兑换'))
    fireEvent.click(await page().findByRole('button', { name: '确认兑换' }))
    await enterPayPassword()
  }
  // The exchange reaches the server and creates a voucher, but the app can't learn of it.
  const goOnline = goOfflineAfter('/points/exchange')
  await exchange()
  await page().findByRole('button', { name: '确认兑换' })
  goOnline()
  // Marks that voucher as used. The app must not take it for the result of the next exchange.
  bags()[0].pointsStatus = '1'
  // Puts a minute between the two exchanges, so the second clearly happens later than the first.
  moveClock(60 * 1000)
  await exchange()
  await waitFor(() => expect(bags()).toHaveLength(2))
})

test('if the page with the daily questions stays open over night, it loads the questions of the new day', async () => {
  await signIn()
  await openApp(`${folder}/question?id=q101`)
  // Reads the title that starts with "1、", which is the first question of the day.
  const first = () => page().findByText(/^1、/).then(title => title.textContent)
  const yesterday = await first()
  moveClock(24 * 3600 * 1000)
  // The page isn't opened again, so a new question can only come from its own reload.
  await waitFor(async () => expect(await first()).not.toBe(yesterday))
})

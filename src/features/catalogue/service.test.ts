/*
 * Follows a user from the search for a service to its booking, and tests what lies around that
 * path: hotline, search history, videos, favourites, prices and reviews. The tests take menus and
 * services from the sandbox by name and change some of them to create special cases. Functions
 * that jsdom or a desktop lacks, such as playing a video or dialling, are replaced by mocks. The
 * app is opened and the user signed in once, so changes to the store and the sandbox can reach
 * later tests.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { defineComponent, h, onMounted, ref } from 'vue'
import type { UserAddress } from '@/api/address'
import { appEvents } from '@/platform/appEvents'
import { back, topPage } from '@/platform/pages'
import { setScreen } from '@/platform/pages/screens'
import { phone } from '@/platform/phone'
import { store } from '@/store'
import { favoritesOf } from '~/sandbox/features/catalogue/favorites'
import { catalogueOf } from '~/sandbox/ground/services'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { sandbox } from '~/test/sandbox'
import ServiceAppointment from './parts/ServiceAppointment.vue'

const { menus, services } = catalogueOf(sandbox.world)
/**
 * Looks the menu up at the time of the call. Once `beforeAll` has renamed a menu, its old name
 * finds nothing.
 */
const menuOf = (name: string) => menus.find(({ menuName }) => menuName === name)!
const serviceOf = (name: string) => services.find(({ title }) => title === name)!
/** jsdom can't play videos. */
const replaceVideoMethod = (name: 'play' | 'pause') =>
  (HTMLMediaElement.prototype[name] = vi.fn(async function (this: HTMLMediaElement) { fireEvent[name](this) }))
/**
 * Kept in a variable because a test asks which video was paused. The mock also fires the matching
 * event, as a real video would, so the page can react to it.
 */
const pause = replaceVideoMethod('pause')
replaceVideoMethod('play')

const openDetail = (name: string) => openApp(`/pagesSub/service/service-list/detail?id=${serviceOf(name).id}`)

beforeAll(async () => {
  // Must come before the app opens and loads the menus. An unencoded "&", "#" or "%" would break
  // the name when it is passed on in a URL.
  menuOf('空调清洗').menuName = '空调&清洗 #1 省50%'
  await openApp()
  await signIn()
})

test('a user finds a service and gets to its booking page, even if its menu has special characters in its name', async () => {
  await openApp('/pages/home/service')
  await type('搜索想要的服务', '家电')
  await waitFor(() => page().getByText('未找到“家电”')) // Only a group has this name, and the search doesn't find groups.
  await type('搜索想要的服务', '空调&')
  await waitFor(() => page().getByText('搜索结果'))
  fireEvent.click(page().getAllByText('空调&清洗 #1 省50%')[0])
  // Opening a result puts it in the search history, under its full name.
  expect(store.searchHistoryList.map(({ menuName }) => menuName)).toEqual(['空调&清洗 #1 省50%'])

  await waitFor(() => page().getByText('共3条数据'))
  await tap('柜机空调清洗')
  // Choosing two units changes the price to 238, and the booking page must receive this choice.
  fireEvent.click(await waitFor(() => page().getByRole('radio', { name: '两台' })))
  await waitFor(() => page().getByText('¥238'))
  await tap('立即预约')
  await waitFor(() => expect(topPage()?.path).toBe('pagesOrder/pay/index'))
  const { info, menuName, menuId } = topPage()!.query
  expect({ menuName, menuId }).toEqual({ menuName: '空调&清洗 #1 省50%', menuId: menuOf('空调&清洗 #1 省50%').id })
  // The chosen price travels as JSON within the query. `toMatchObject` lets it carry more fields
  // than those listed.
  expect(JSON.parse(info)).toMatchObject({
    selected: true, chargesKey: '两台', chargesValue: '238', title: '柜机空调清洗', serviceId: serviceOf('柜机空调清洗').id,
  })
})

test('a tap on the hotline dials its number', async () => {
  const dial = vi.fn()
  // Replaces the phone's function, so the test can read the number without starting a call.
  phone.replace({ dial })
  await openDetail('柜机空调清洗')
  await tap('客服')
  await tap('客服热线')
  // Compares the whole list of calls, so a second call for the same tap would fail too.
  await waitFor(() => expect(dial.mock.calls).toEqual([[expect.stringMatching(/^\d{10,12}$/)]]))
})

test('the search history shows three entries, and all of them after a tap, and the user can empty it', async () => {
  const opened = ['月嫂', '育儿嫂', '电视维修', '冰箱维修'].map(menuOf)
  store.SET_SEARCH_HISTORY_LIST(opened)
  await openApp('/pages/home/service')
  const section = (await waitFor(() => page().getByText('搜索历史'))).closest('section')!
  // Reads the buttons within the history's own section, as the same menus can appear elsewhere on
  // the page.
  const shown = () => [...section.querySelectorAll('.menu-grid button')].map(button => button.textContent?.trim())
  expect(shown()).toEqual(['月嫂', '育儿嫂', '电视维修'])
  await tap('展开')
  await waitFor(() => expect(shown()).toHaveLength(4))
  // Filling and showing the history must leave the store's menus as a flat list, without nested
  // `children`.
  expect(store.menuList.every(menu => !('children' in menu))).toBe(true)
  fireEvent.click(page().getByLabelText('清空搜索历史'))
  await waitFor(() => expect(page().queryByText('搜索历史')).toBeNull())
})

test('the service index opens the page of an entry, or says that the entry isn\'t available yet', async () => {
  await openApp('/pagesSub/service/index/index')
  await tap('共享工具')
  await waitFor(() => dialogs().getByText('该服务暂未开放'))
  await tap('政务服务') // This entry opens a page that only the mini-program has.
  await waitFor(() => dialogs().getByText('暂未开放'))
  await tap('健康膳食')
  await waitFor(() => expect(topPage()?.path).toBe('pagesSub/healthdiet/healthdiet'))
})

test('the first tap on a video plays it, the second one opens its service and stops the video', async () => {
  await openApp(`/pagesSub/service/service-list/service-list?menuId=${menuOf('日常保洁').id}&menuName=日常保洁`)
  // Holds on to the cover itself, because the label used to find it vanishes once the video plays.
  const cover = (await waitFor(() => page().getByLabelText('播放'))).parentElement!
  fireEvent.click(cover)
  await waitFor(() => expect(page().queryByLabelText('播放')).toBeNull())
  // The first tap must not leave the list.
  expect(topPage()?.title).toBe('日常保洁')
  fireEvent.click(cover)
  await waitFor(() => expect(topPage()?.query.id).toBe(serviceOf('日常保洁').id))
  // `contexts` holds the `this` of each call, which proves that this very video was paused.
  expect(pause.mock.contexts).toContain(cover.querySelector('video'))
})

test('an appointment takes its address from the address book and its time from the picker', async () => {
  // Fakes the date alone. With faked timers as well, `waitFor` and the app's own delays could
  // hang.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T09:05:00') })
  // Registers a small page that shows just the appointment popup and opens it once mounted, as
  // `open` can't be called before the component exists.
  setScreen('pagesSub/test/test', defineComponent(() => {
    const appointment = ref<InstanceType<typeof ServiceAppointment>>()
    onMounted(() => appointment.value?.open())
    return () => h(ServiceAppointment, { ref: appointment, service: serviceOf('半天陪诊') })
  }))
  await openApp('/pagesSub/test/test')
  await waitFor(() => page().getByText('已选 陪诊就医 半天陪诊'))
  await tap('请选择收货地址')
  await waitFor(() => expect(topPage()?.path).toBe('pagesSub/address/address-select'))
  // Sends the event that a choice in the address book would cause, so the test needs no saved
  // address.
  appEvents.emit('getAddressInfo', { address: '江畔云庭 3幢', contactPerson: '王晓梅', contactPhone: '13800000001' } as UserAddress)
  await back()
  // `getByText` throws if the text is absent, so this line is a check in itself.
  page().getByText('江畔云庭 3幢')
  await tap('请选择时间')
  await tap('下一步')
  await tap('确认')
  // The user changed nothing in the picker, so it offers the faked current time, 09:05.
  await waitFor(() => page().getByText('2026年03月05日 09:05'))
  expect(page().getByText('立即预约').closest('button')!.disabled).toBe(true)
})

test('many taps on the star save one favourite; a favourite that is no longer sold doesn\'t open', async () => {
  const favoriteAdded = vi.fn()
  // Counts the requests and still stores the favourite, because the second half of the test looks
  // for it in the list.
  sandbox.post('/app/userFavorite', ({ body, user }) => {
    favoriteAdded()
    favoritesOf(sandbox.world).unshift({ userId: user.userId, ...body })
  })
  await openDetail('半天陪诊')
  // The taps follow each other without waiting for the request, as those of an impatient user
  // would.
  for (let taps = 0; taps < 5; taps++) await tap('收藏')
  await waitFor(() => expect(favoriteAdded).toHaveBeenCalled())
  await tap('收藏') // A second tap by mistake doesn't remove the favourite again.
  expect(favoriteAdded).toHaveBeenCalledOnce()

  await openApp('/pagesSub/favorite/favorite')
  await waitFor(() => page().getByText('半天陪诊'))
  await tap('已下架')
  await waitFor(() => dialogs().getByText('商品已下架'))
  await tap('卡券收藏')
  await tap('清凉一夏卡')
  // A card opens by its own id, under the name `couponId`, instead of the `id` that services use.
  await waitFor(() => expect(topPage()?.query).toEqual({ couponId: '4' }))
})

test.each([
  [[['一台', '¥88']], '立刻抢购 ¥88.00'],
  [[['一台', ' 面议 ']], '立刻抢购 ¥面议'],
  [[['一台', '']], '立刻抢购 ¥0.00'],
  [[], '立即预约'],
])('a service with the prices %j has the button "%s"', async (prices, text) => {
  const service = serviceOf('磨刀磨剪')
  // Gives the service exactly the prices of this row. The index serves as the id.
  service.charges = prices.map(([chargesKey, chargesValue], id) => ({ id: String(id), chargesKey, chargesValue }))
  await openDetail('磨刀磨剪')
  // The button shows how a price is cleaned: "¥88" becomes 88.00, an empty price 0.00, and a text
  // such as "面议" stays a text but loses its blanks.
  await tap(text)
  expect(page().queryByText(/¥¥/)).toBeNull()
  // Without prices there is nothing to choose, so the tap leads to a message instead of the
  // payment page.
  if (prices.length) await waitFor(() => expect(topPage()?.path).toBe('pagesOrder/pay/index'))
  else await waitFor(() => dialogs().getByText('请选择服务'))
})

test('a review shows its tags in the order of the dictionary', async () => {
  const menu = menuOf('日常保洁')
  // Stores the tags as "2,1", against the order of the dictionary. A page that kept the stored
  // order would show the two labels the other way round.
  Object.assign(catalogueOf(sandbox.world).reviews.find(({ menuId }) => menuId === menu.id)!, { commentTags: '2,1' })
  await openApp(`/pagesSub/service/service-list/detail?id=1001&menuId=${menu.id}`)
  const review = (await waitFor(() => page().getByText('用户评价'))).closest('section')!
  await waitFor(() => expect([...review.querySelectorAll('.me-tag')].map(tag => tag.textContent)).toEqual(['准时到达', '服务专业']))
})

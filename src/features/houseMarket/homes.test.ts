/*
 * Runs the house market pages against the sandbox server and checks what the user sees, what is
 * sent and what is stored. The app is opened and the user signed in once, and the tests then share
 * the store, the position in `here` and the sandbox's listings, so their order matters. A test
 * replaces a handler to force an answer, and `housingListings(sandbox)` puts the usual handlers
 * back. The calls to the API without a page check that the sandbox itself refuses what the pages
 * refuse.
 */
import { fireEvent, waitFor, within } from '@testing-library/dom'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { phone } from '@/platform/phone'
import { position, type Position } from '@/platform/position'
import { store } from '@/store'
import { housingListings, listingsOf } from '~/sandbox/features/houseMarket/housingListings'
import { Refusal } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, rewriteAnswers, sandbox } from '~/test/sandbox'
import { deleteListing, listAllListings, updateListing } from './api/housingListing'

/**
 * This is the sandbox's own array and not a copy: a published home appears in it, and a home
 * removed from it is gone for the app too.
 */
const homes = listingsOf(sandbox.world)
const renting = '/pagesneighborhood/propertyRent'
const selling = '/pagesneighborhood/propertyBuySell'
const titles = () => [...document.querySelectorAll('.page.top .home-card h3')].map(title => title.textContent)
const field = (name: string) => document.querySelector<HTMLInputElement>(`.page.top input[name=${name}]`)!
const openFilter = () => fireEvent.click(document.querySelector('.page.top .filter')!)
const fill = (values: Record<string, string>) =>
  Object.entries(values).forEach(([name, value]) => fireEvent.input(field(name), { target: { value } }))
const mistakes = () => [...document.querySelectorAll('.page.top .van-field__error-message')].map(({ textContent }) => textContent)

const queries: Record<string, string>[] = []
/**
 * While this is undefined, `locate` rejects, as on a phone that can't find its position.
 */
let here: Position | undefined
beforeAll(async () => {
  position.replace({
    isOn: async () => true, openSettings: async () => {}, locate: async () => here ?? Promise.reject(new Error('no satellite')),
  })
  // This registers the handlers with a `get` that notes the query of each path ending in "list",
  // in either case, so "myList" counts too. It lasts until a test calls
  // `housingListings(sandbox)`, after which no more queries are noted.
  housingListings({ ...sandbox, get: (path, handler) => sandbox.get(path, (call) => {
    if (/list$/i.test(path)) queries.push(call.query)
    return handler(call)
  }) })
  await openApp()
  await signIn()
})
// The array is emptied in place, because the handlers above hold on to this same array.
beforeEach(() => void queries.splice(0))

test('the app searches for homes near the user, or else near their community, or else everywhere', async () => {
  here = { longitude: 120.13, latitude: 30.27 }
  await openApp(`${renting}/list`)
  await waitFor(() => expect(titles()).toEqual(['翠湖小学旁两居，安静']))
  here = undefined
  await openApp()
  store.SET_currentCommunity(sandbox.world.communities[0])
  await openApp(`${renting}/list`)
  await waitFor(() => expect(titles()).toContain('江景三居，家电齐全，拎包入住'))
  expect(titles()).not.toContain('翠湖小学旁两居，安静')
  await openApp()
  // This community has no coordinates and the phone has no position, so the search falls back to
  // "3" with an empty longitude.
  store.SET_currentCommunity({ id: '101' })
  await openApp(`${renting}/list`)
  await waitFor(() => expect(titles()).toContain('翠湖小学旁两居，安静'))
  // The exact list also proves that each opening of the page sent one query, not a first one
  // without a place and then a second.
  expect(queries.map(({ location, addressLongitude }) => [location, addressLongitude]))
    .toEqual([['1', '120.13'], ['2', '120.2103'], ['3', '']])
})

test('the filter applies when the user taps the search button, and an invalid number isn\'t sent', async () => {
  await openApp(`${selling}/list`)
  await waitFor(() => expect(titles()).toHaveLength(5))
  openFilter()
  // Both ends are invalid: "." has no digit and "1.2.3" has two points. The message is about the
  // price, because its range comes before the area in `selling`.
  await type('最低价', '.')
  await type('最大', '1.2.3')
  await tap('搜索')
  await waitFor(() => dialogs().getByText('请输入正确的最低价'))
  // The invalid search still clears the old homes, but the one query is that from opening the
  // page.
  expect([titles(), queries.length]).toEqual([[], 1])

  openFilter()
  // Zero is a real limit. It must reach the server as "0" and not be dropped like an empty field.
  await type('最低价', '0')
  await type('最大', '90')
  await tap('5-10年')
  await tap('搜索')
  await waitFor(() => expect(titles()).toEqual(['江畔云庭三居，看得到江']))
  expect(queries.at(-1)).toEqual({
    pageNum: '1', pageSize: '20', propertyType: '3', minSale: '0', maxArea: '90', propertyAge: '2', communityId: '101',
  })

  // The filter stays in force when the tab changes, so the home for ¥230 is hidden until the
  // filter is reset.
  await tap('买房')
  await waitFor(() => page().getByText('¥400'))
  expect(page().queryByText('¥230')).toBeNull()
  openFilter()
  await tap('重置')
  await waitFor(() => page().getByText('¥230'))
})

test('if the answer to an earlier search comes late, its homes don\'t show among those of the latest search', async () => {
  // `answer` becomes the function that settles `late`, so the test decides when the first search
  // gets its answer.
  let answer = () => {}
  const late = new Promise<void>(resolve => (answer = resolve))
  const list = '/app/neighborhoodPropertyInfo/list'
  const rows = (title: string) => ({ rows: [{ id: title, propertyType: '3', title }] })
  // Opening the page searches without a keyword, and that answer waits. The search with a keyword
  // is answered at once and so overtakes it.
  sandbox.get(list, async ({ query }) => query.keyword ? rows('新的') : late.then(() => rows('旧的')))
  await openApp(`${selling}/list`)
  await type('请输入关键字搜索', '新')
  await waitFor(() => expect(titles()).toEqual(['新的']))
  answer()
  // The late answer needs time to reach the page. Without this pause the check would pass before
  // the old homes could show.
  await new Promise(resolve => setTimeout(resolve, 100))
  expect(titles()).toEqual(['新的'])
})

test('the form for each kind of listing has its own required fields, and shows a message at each invalid one', async () => {
  await openApp(`${renting}/publish`)
  await tap('确定')
  // No kind is chosen yet, so the rows that belong to a kind ask for nothing.
  await waitFor(() => expect(mistakes()).toEqual(['请选择类型', '请输入联系人', '请输入联系方式']))
  await tap('求租')
  page().getByText('我要求租')
  await tap('确定')
  await waitFor(() => expect(mistakes()).toEqual([
    '请选择城市', '请选择小区', '请选择租期', '请输入意向租金', '请输入联系人', '请输入联系方式',
  ]))
  await tap('出租')
  // "2.5" isn't a whole number, and "-1" is whole but negative, so the two counts get different
  // messages. The floor may be negative, so it gets none.
  fill({ bedroomCount: '2.5', livingRoomCount: '-1', floorNum: '-1' })
  await tap('确定')
  await waitFor(() => expect(mistakes()).toEqual(expect.arrayContaining(['请输入室', '请输入正确的厅', '请输入租金', '请上传图片', '请输入面积'])))
  expect(mistakes()).not.toContain('请输入楼层')
})

test('saving a home keeps the fields that the form doesn\'t have, and only the owner can save it', async () => {
  const ownHome = homes.find(({ userId, propertyType }) => userId === '1' && propertyType === '1')!
  const before = { ...ownHome }
  const sent = vi.fn()
  sandbox.put('/app/neighborhoodPropertyInfo/userEdit', ({ body }) => sent(body))
  let mediaFileUrl = '/as-it-was.jpg'
  // The function reads the variable at each answer, so the change below affects only answers that
  // come after it.
  rewriteAnswers(`/app/neighborhoodPropertyInfo/${ownHome.id}`, home => ({ ...home, mediaFileUrl }))
  await openApp(`${renting}/myList`)
  await tap(ownHome.title as string)
  await tap('编辑')
  await waitFor(() => expect(field('floorNum').value).toBe('5'))
  // The record changes after the form has loaded it. `updateListing` names `getListing` as its
  // `latest`, and the check below expects the new address, not the one from when the form was
  // opened.
  mediaFileUrl = '/since-then.jpg'
  await tap('确定')
  await waitFor(() => expect(sent).toHaveBeenCalledOnce())
  expect(sent.mock.calls[0][0]).toMatchObject({
    mediaFileUrl, id: ownHome.id, propertyType: '1', rentAmount: '2900', leaseTermDesc: '半年', cityName: '滨江区',
    mediaFile: before.mediaFile,
  })
  // The usual handlers must be back before the detail page is checked, because the spy above
  // stores nothing.
  housingListings(sandbox)
  await waitFor(() => expect(topPage()!.path).toBe(`${renting}/detail`.slice(1)))

  const other = homes.find(({ userId }) => userId === '2')!
  await openApp(`${renting}/publish?id=${other.id}`)
  await waitFor(() => page().getByText('只能修改自己发布的房源'))
  // These calls go past the pages, so the refusals come from the sandbox and not from a check in a
  // form.
  await expect(updateListing({ ...before, id: other.id } as never)).rejects.toMatchObject({ msg: '只能修改自己发布的房源' })
  await expect(deleteListing(other.id)).rejects.toMatchObject({ msg: '只能修改自己发布的房源' })
  await expect(listAllListings({ propertyType: '1', pageNum: 1, pageSize: 10 })).rejects.toMatchObject({ msg: '没有权限' })
})

test('a listing is published only once if the answer gets lost, and a deleted listing has no contact button', async () => {
  const count = homes.length
  await openApp(`${renting}/publish?propertyType=2`)
  fireEvent.click(await waitFor(() => page().getAllByPlaceholderText('请选择')[0]))
  await tap('确认')
  // Confirming the first picker also fills the second field. The test waits for that, because both
  // are required.
  await waitFor(() => expect(page().getAllByPlaceholderText<HTMLInputElement>('请选择')[1].value).not.toBe(''))
  fireEvent.click(page().getAllByText('请选择')[0])
  await tap('短租')
  fireEvent.click(page().getAllByText('确认').at(-1)!)
  fill({ expectedRent: '1500.0', contactPerson: '王晓梅', contactPhone: '13800000001' })
  // The server stores the home but its answer gets lost, so the app has to find out that it
  // succeeded without adding a second one.
  loseAnswers('/userAdd', 1)
  await tap('确定')
  await waitFor(() => dialogs().getByText('添加成功'))
  // A new listing goes to the front of the array. The typed "1500.0" was sent as "1500", and the
  // sandbox stores it as a number.
  expect([homes.length, homes[0].expectedRent]).toEqual([count + 1, 1500])

  const [home] = homes
  const dial = vi.fn(async () => {})
  phone.replace({ dial })
  await openApp()
  // A record without a type must still open on the detail page.
  sandbox.get('/app/neighborhoodPropertyInfo/:id', () => ({ ...home, propertyType: undefined, title: '没写类型' }))
  await push(`${renting}/detail`, { id: home.id, isTyped: '0' })
  await waitFor(() => page().getByText('没写类型'))
  housingListings(sandbox)
  await back()
  await push(`${renting}/detail`, { id: home.id })
  await tap('我要咨询')
  await waitFor(() => expect(dial).toHaveBeenCalledWith('13800000001'))
  // This isn't a phone number but a dial code: it would forward the user's own calls to somebody else.
  home.contactPhone = '*21*13900000001#'
  await push(`${renting}/detail`, { id: home.id, again: '1' })
  await tap('我要咨询')
  await waitFor(() => dialogs().getByText('该号码无法拨打'))
  // The one call is the earlier one with the real number, so the dial code didn't reach the phone.
  expect(dial).toHaveBeenCalledOnce()
  await back()

  async function deleteHome() {
    await tap('删除')
    // Another dialog may be open at the same time.
    const question = await waitFor(() => dialogs().getByText('是否确认删除该信息'))
    await tap('确定', () => within(question.closest<HTMLElement>('.van-dialog')!))
  }
  await push(`${renting}/publish`, { id: home.id })
  await waitFor(() => expect(field('expectedRent').value).toBe('1500'))
  const refuse = () => {
    throw new Refusal('没有权限')
  }
  // The home can't be read and deleting it is refused, but it is still among the user's own homes.
  // The app must not take the failed read as proof that the home is gone.
  sandbox.get('/app/neighborhoodPropertyInfo/:id', refuse)
  sandbox.delete('/app/neighborhoodPropertyInfo/userDel/:id', refuse)
  sandbox.get('/app/neighborhoodPropertyInfo/myList', () => ({ rows: [home] }))
  await deleteHome()
  await waitFor(() => dialogs().getByText('没有权限'))
  // A wrong message of success would come after the refusal, so the test gives it time to appear.
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(dialogs().queryByText('删除成功')).toBeNull()
  housingListings(sandbox)

  await back()

  await push(`${renting}/publish`, { id: home.id })
  await waitFor(() => expect(field('expectedRent').value).toBe('1500'))
  // The home disappears while its form is open. Deleting something that is already gone counts as
  // a success.
  homes.splice(0, 1)
  await deleteHome()
  await waitFor(() => dialogs().getByText('删除成功'))
  // The detail page of the same home was open under the form, and it closes too, which leaves the
  // home page on top.
  await waitFor(() => expect(topPage()!.path).toBe('pages/home/home'))
  await push(`${renting}/detail`, { id: home.id })
  await waitFor(() => page().getByText('该房源已下架'))
  expect(page().queryByText('我要咨询')).toBeNull()
})

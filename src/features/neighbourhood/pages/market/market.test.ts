/*
 * Follows second-hand goods through the market: finding them, publishing, approval, sale, shared
 * links and later edits. The tests act on the page as a user does, and compare the result with the
 * sandbox's own list of goods. They share this list and the signed-in user, so goods that one test
 * publishes or changes are still there for the tests after it, and their order matters.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { back, push, topPage } from '@/platform/pages'
import { phone } from '@/platform/phone'
import { approveGoods, goodsOf } from '~/sandbox/features/neighbourhood/resaleGoods'
import { pageOf } from '~/sandbox/http'
import { awaitPage, dialogs, openApp, page, signIn, tap, type, uploadPicture } from '~/test/app'
import { sandbox } from '~/test/sandbox'

/**
 * The tests rely on this being the sandbox's live list and not a copy: it grows when the form is
 * saved, and a new entry comes first, at goods[0].
 */
const goods = goodsOf(sandbox.world)
const folder = '/pagesneighborhood/usedMarket'
/**
 * Earlier pages can remain in the document, so the selector takes cards from the top page only.
 */
const titles = () => [...document.querySelectorAll('.page.top .goods-card h3')].map(title => title.textContent)
const card = (title: string) => page().getByText(title).closest('.goods-card')!

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('neighbours find goods by category and name, and call the seller', async () => {
  const dial = vi.fn(async () => {})
  phone.replace({ dial })
  await openApp(`${folder}/list`)
  await waitFor(() => expect(titles()).toContain('北欧风单人沙发'))
  for (const title of ['宝宝餐椅', '瑜伽垫，加厚', '折叠餐桌']) expect(titles()).not.toContain(title)

  // The category is hidden until the list of categories is expanded, so the test has to tap 展开
  // first.
  expect(page().queryByText('图书文具')).toBeNull()
  await tap('展开')
  await tap('图书文具')
  await waitFor(() => expect(titles()).toHaveLength(3))
  await type('请输入商品名称', '望远镜')
  await waitFor(() => expect(titles()).toEqual(['天文望远镜']))
  await tap('天文望远镜')
  await tap('我想要')
  await waitFor(() => expect(dial).toHaveBeenCalledWith(expect.stringMatching(/^139/)))
  await back()
  // No waiting here: the list must still have its category and search text right after the return
  // from the details.
  expect(titles()).toEqual(['天文望远镜'])
})

test('published goods wait for their review, and the seller can then mark them as sold', async () => {
  await openApp(`${folder}/publish`)
  // The price "01" and the phone number "12000000000" are filled in but malformed, so the form has
  // to report them together with the missing category and picture.
  await type('请输入商品价格', '01')
  await type('请填写联系电话', '12000000000')
  await tap('确定')
  for (const message of ['请选择商品类型', '请上传商品照片', '手机号格式错误', '请填写正确的商品价格']) await page().findAllByText(message)

  // The title contains markup on purpose. card(title) finds it by its visible text, which works
  // only if the pages show it as text and don't turn it into an element.
  const title = '<img src=x onerror=alert(1)>旧台灯'
  fireEvent.click(page().getAllByText('请选择商品类型')[0])
  await tap('数码家电')
  await tap('确认')
  await type('请填写商品标题', title)
  await type('请填写商品描述', '暖光')
  await type('请填写联系人', '王晓梅')
  await type('请填写联系电话', '13800000001')
  await type('请输入商品价格', '12.5')
  for (const tag of ['自提', '九成新']) {
    await type('请填写商品标签', tag)
    await tap('添加')
  }
  // Removes the first tag, 自提, and leaves 九成新. The same word is then typed again without a tap on
  // 添加, so the expected "九成新,自提" shows that the form also saves a tag that is still in the input.
  fireEvent.click(document.querySelector('.page.top .van-tag__close')!)
  await type('请填写商品标签', '自提')
  await uploadPicture('lamp.png')
  const count = goods.length
  await tap('确定')
  await waitFor(() => dialogs().getByText('添加成功'))
  await awaitPage('pages/home/home')
  expect(goods).toHaveLength(count + 1)
  expect(goods[0]).toMatchObject({ title, price: 12.5, goodsTags: '九成新,自提', neighborhoodId: '101', categoryName: '数码家电' })

  await openApp(`${folder}/myList`)
  await waitFor(() => expect(card(title).textContent).toContain('待审核'))
  // Goods that wait for approval can't be marked as sold, so their card has no button.
  expect(card(title).querySelector('button')).toBeNull()
  approveGoods(sandbox.world, goods[0])
  await openApp(`${folder}/myList`)
  await waitFor(() => expect(card(title).querySelector('.me-status')?.textContent).toBe('在售'))
  fireEvent.click(card(title).querySelector('button')!)
  await tap('确定', dialogs)
  await waitFor(() => expect(card(title).querySelector('.me-status')?.textContent).toBe('已售出'))
  // The saved status is "1", the button is gone, and the user is still on the same list. Paths of
  // open pages have no slash at the start, hence slice(1).
  expect([goods[0].goodsStatus, card(title).querySelector('button'), topPage()!.path]).toEqual(['1', null, folder.slice(1) + '/myList'])
  await openApp(`${folder}/detail?type=1&id=${goods[0].id}`)
  await waitFor(() => expect(page().getByRole<HTMLButtonElement>('button', { name: '已售出' }).disabled).toBe(true))
})

// The link says type=2, the seller's view, for both users. The button must follow from who is
// signed in: the owner gets 已售出, and another neighbour gets 我想要.
test.each([['13800000001', '已售出'], ['13800000002', '我想要']])('from a link that the seller has shared, %s gets the button "%s"', async (phone, name) => {
  const { id } = goods.find(({ userId, goodsStatus, approvalStatus }) => userId === '1' && goodsStatus === '0' && approvalStatus === '1')!
  await signIn(phone)
  await openApp(`${folder}/detail?type=2&id=${id}`)
  await page().findByRole('button', { name })
  expect(page().queryAllByRole('button', { name: /已售出|我想要/ })).toHaveLength(1)
})

test('changed goods stay in their community, and the app sends no unknown fields from the page\'s address', async () => {
  const own = goods.find(({ title }) => title === '空气炸锅 4 升')!
  // The new goods above were saved with neighbourhood "101", so "102" in the request shows that an
  // edit keeps the neighbourhood of the goods.
  Object.assign(own, { neighborhoodId: '102' })
  const sent = vi.fn()
  sandbox.put('/app/resaleGoods', ({ body }) => sent(body))
  await push(`${folder}/publish`, { dataInfo: JSON.stringify({ ...own, isAdmin: true, goodsTags: null }) })
  await type('请填写商品标题', '空气炸锅')
  // The form is already open with the old status. The request must carry the new "1", or saving a
  // title would put sold goods on sale again.
  own.goodsStatus = '1' // on another phone
  await tap('确定')
  await waitFor(() => expect(sent).toHaveBeenCalledOnce())
  expect(sent.mock.calls[0][0]).toMatchObject({ id: own.id, title: '空气炸锅', neighborhoodId: '102', goodsTags: own.goodsTags, goodsStatus: '1' })
  expect(sent.mock.calls[0][0]).not.toHaveProperty('isAdmin')
  // The parameter decodes to "{broken", which isn't valid JSON; the form must open all the same.
  await openApp(`${folder}/publish?dataInfo=%7Bbroken`)
  await page().findByPlaceholderText('请填写商品标题')
})

test('if some goods have no name, the list still shows all goods', async () => {
  sandbox.get('/app/resaleGoods/list', ({ query }) => pageOf([{ ...goods[0], id: '1', title: null }, goods[1]], query))
  await openApp(`${folder}/list`)
  // A missing title gives an empty heading. Sorting puts it first, so the check doesn't depend on
  // the order of the cards.
  await waitFor(() => expect(titles().toSorted()).toEqual(['', goods[1].title]))
})

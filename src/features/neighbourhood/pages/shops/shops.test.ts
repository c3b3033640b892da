/*
 * Covers the corner shops from search to rating. Some tests use the sandbox's own shops, while
 * others replace the answer of the shop list, to control the ratings in it or to record what the
 * app asks for. The test of the position holds back the phone's answer until the first list is
 * visible, and the test of ratings also loses an answer of the server on purpose.
 */
import { fireEvent, waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { topPage } from '@/platform/pages'
import { phone } from '@/platform/phone'
import { position, type Position } from '@/platform/position'
import { store } from '@/store'
import { FullAnswer } from '~/sandbox/http'
import { dialogs, openApp, page, signIn, tap, type } from '~/test/app'
import { loseAnswers, sandbox } from '~/test/sandbox'

const folder = '/pagesneighborhood/cornerShop'
const texts = (selector: string) => [...document.querySelectorAll(`.page.top ${selector}`)].map(({ textContent }) => textContent!.trim())

beforeAll(async () => {
  await openApp()
  await signIn()
})

test('users find shops by category and name, and can call a shop from its page', async () => {
  const dial = vi.fn(async () => {})
  phone.replace({ dial })
  await openApp(`${folder}/list`)
  await tap('美食小吃')
  await waitFor(() => expect(texts('.shop-item h3')).toEqual(['老街面馆', '姐妹馄饨', '胖哥烧饼']))
  await type('请输入关键词搜索', '面')
  // The search works within the chosen category: "面" leaves one of its three shops.
  await waitFor(() => expect(texts('.shop-item h3')).toEqual(['老街面馆']))
  await tap('老街面馆')
  await waitFor(() => page().getByText(/片儿川还是老味道/))
  fireEvent.click(await page().findByLabelText('拨打电话'))
  await waitFor(() => expect(dial).toHaveBeenCalledWith('057186660201'))
})

test('shops show before the phone has found the user, and load again for the user\'s position', async () => {
  const longitudes: string[] = []
  sandbox.get('/app/neighborhoodCornerShop/list', ({ query }) => {
    longitudes.push(query.longitude)
    const shops = [{ id: 's1', shopName: '小区的店', address: '' }, { id: 's2', shopName: '附近的店', address: '' }]
    // Without a longitude the answer has only the first shop. With one it has both in reverse
    // order, so the texts on the page tell which request they came from.
    return new FullAnswer({ data: { rows: query.longitude ? shops.reverse() : shops.slice(0, 1) } })
  })
  // Gets its value when the app calls locate(), which lets the test deliver the position at a
  // moment of its choice.
  let tell: (here: Position) => void
  position.replace({ isOn: async () => true, openSettings: async () => {}, locate: () => new Promise(resolve => (tell = resolve)) })
  await openApp(`${folder}/list`)
  await waitFor(() => expect(texts('.shop-item h3')).toEqual(['小区的店']))
  tell!({ longitude: 120.2, latitude: 30.2 })
  // The list doesn't change under the user's finger: the shops for the new position appear after a
  // tap on this notice.
  await tap('有新内容')
  await waitFor(() => expect(texts('.shop-item h3')).toEqual(['附近的店', '小区的店']))
  // The first request goes out with an empty longitude, and the two after it carry the position.
  expect(longitudes).toEqual(['', '120.2', '120.2'])
})

test('a rating needs stars and text, stays in the form if refused, is saved once if the answer gets lost, and can be deleted', async () => {
  await openApp(`${folder}/detail?id=s11`)
  await waitFor(() => page().getByText('暂无评价'))
  await waitFor(() => expect(texts('.shop-rating')).toEqual(['暂无评分']))
  await tap('我要评价')
  await tap('发布')
  await waitFor(() => expect(texts('.van-field__error-message')).toEqual(['请选择评分', '请填写内容']))

  // Tests have no layout, so a tap on a star always gives half a star.
  fireEvent.click(document.querySelector('.page.top .van-rate__icon')!)
  // This text is refused, and the form must stay open with its stars. Below, only the text is
  // typed again, and the shop still ends up with a rating of 0.5.
  await type('请填写内容', '加微信有优惠')
  await tap('发布')
  await waitFor(() => dialogs().getByText('内容含有广告或链接，请修改后再发布'))
  expect(topPage()!.path).toBe(`${folder.slice(1)}/publish`)
  loseAnswers('/rating', 1)
  await type('请填写内容', '<b>鞋底软</b>')
  await tap('发布')
  // getByText throws if it finds more than one match, so this also fails if sending again after
  // the lost answer has saved the rating twice.
  await waitFor(() => page().getByText('<b>鞋底软</b>'))
  await waitFor(() => expect(texts('.shop-rating')[0]).toMatch(/^0\.5/))

  await openApp(`${folder}/myList`)
  await waitFor(() => page().getByText('<b>鞋底软</b>'))
  fireEvent.click(page().getByText('<b>鞋底软</b>').closest('.post-card')!.querySelector('footer button')!)
  await dialogs().findByText('是否确认删除 小脚丫童鞋 的评价？')
  await tap('确定', dialogs)
  await waitFor(() => expect(page().queryByText('<b>鞋底软</b>')).toBeNull())
  expect(topPage()!.path).toBe(`${folder.slice(1)}/myList`)
})

test('an average rating has one decimal, and only the twenty most popular shops show their rank', async () => {
  // Average, rank and expected text. Rank 20 is the last one shown, and 21 is not; 4.56 is rounded
  // to 4.6. An empty or zero average means no rating yet, which hides even rank 1, and a rank of 0
  // or undefined counts as no rank.
  const shops = [
    [4, 20, '4.0 人气榜第20名'], ['4.56', 21, '4.6'], ['', 1, '暂无评分'], [0, 1, '暂无评分'], [3.5, undefined, '3.5'], [3.5, 0, '3.5'],
  ] as const
  sandbox.get('/app/neighborhoodCornerShop/list', () => ({
    rows: shops.map(([avgRating, totalRank], id) => ({ id, shopName: '店', address: '', avgRating, totalRank })),
  }))
  await openApp(`${folder}/list`)
  // Line breaks and spaces between the parts of the rating become single spaces, so that the
  // layout of the markup doesn't matter.
  await waitFor(() => expect(texts('.shop-rating').map(text => text.replace(/\s+/g, ' '))).toEqual(shops.map(([, , text]) => text)))
})

test('residents see the shops of their district, even if the record of their house has no district', async () => {
  // Only the district is removed and the rest of the house stays, so the app has to get 330108
  // from somewhere else.
  store.SET_currentHouse({ ...store.currentHouse, areaCode: undefined })
  const asked = vi.fn<(areaCode?: string) => void>()
  sandbox.get('/app/neighborhoodCornerShop/list', ({ query }) => {
    asked(query.areaCode)
    return new FullAnswer({ rows: [], total: 0 })
  })
  await openApp(`${folder}/list`)
  await waitFor(() => expect(asked.mock.lastCall).toEqual(['330108']))
  await openApp()
  // Forgets the requests of the list page; otherwise the last check could pass without any request
  // from the home page.
  asked.mockClear()
  await tap(/^社区[资咨]讯$/)
  await waitFor(() => expect(asked.mock.lastCall).toEqual(['330108']))
})

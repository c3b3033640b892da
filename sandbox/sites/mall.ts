/*
 * Serves a partner's shop with goods, shared pages, orders and payment, and gives the app a list
 * of recommended goods. `show` finds out who is visiting, chooses a page by its path and puts a
 * greeting or an error above it. A visitor signs in with a token in the address and stays signed
 * in through the `mall` cookie, which is written again with each page.
 */
import type { MallGoods } from '../../src/api/mall.ts'
import { pageOf, type Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { goods } from './mallGoods.ts'
import { orderPage, paymentPage } from './mallOrders.ts'
import { errorCard, escapeHtml, headerCard, readToken, sendPage } from './webPage.ts'

const merchantCode = '3'

const picture = ({ image }: MallGoods) => `<img src="/cdn/mall/${escapeHtml(image)}" alt="">`
const price = ({ price, otPrice }: MallGoods) => `<span class="price">¥${price}</span>${otPrice ? `<del>¥${otPrice}</del>` : ''}`
const detailPath = '/pages/goods/goods_details/index'

const card = (item: MallGoods) =>
  `<a class="card" href="/mall${detailPath}?id=${item.id}">${picture(item)}${escapeHtml(item.name)}<br>${price(item)}</a>`
const list = () => `<main class="grid">${goods.map(card).join('')}</main>`

/**
 * `id` may be missing or unknown; either way the page says that the item is no longer sold.
 */
function detail(id: unknown) {
  const item = goods.find(item => item.id === String(id))
  if (!item) return errorCard('商品已下架')
  return `<article class="card">${picture(item)}<h1>${escapeHtml(item.name)}</h1>${price(item)}
    <p><small>${escapeHtml(item.tags ?? '品质保证')} · 已售${item.sales}</small></p></article>
    <p class="card">满 99 元包邮，下单后 24 小时内发出；生鲜坏果拍照即赔。</p><a class="card" href="/mall">查看全部商品</a>`
}

/**
 * With `gt` the link invites to a group purchase, and `pt` is the ID of the goods. Otherwise it
 * shows the state of an order.
 */
const sharedPage = (query: URLSearchParams) => query.get('gt')
  ? `<section class="card"><h1>邻居喊你来拼团</h1><p>还差 1 人成团，剩余 2 小时</p></section>${detail(query.get('pt'))}`
  : `<section class="card"><h1>订单${escapeHtml(query.get('orderNo'))}</h1><p>商家正在备货，预计明天送达</p></section>`

export function mall({ world, get, site }: Sandbox) {
  get('/app/ecommerce/mall/goods/recommend', ({ query }) => pageOf(goods, query))

  // A token takes priority over the cookie. If it is invalid, the visitor gets a `problem` and
  // isn't signed in by the cookie instead.
  function readVisitor(token: string | null, cookie = '') {
    if (!token) return { user: world.userOfToken(/mall=([^;]+)/.exec(cookie)?.[1]) }
    const content = readToken(token, settings.VITE_MALL_KEY, settings.VITE_MALL_IV)
    // A readable token made for another application or merchant is refused as well.
    const isForThisMall = content?.appId === settings.VITE_MALL_APP_ID && String(content?.merchantCode) === merchantCode
    const user = isForThisMall ? world.userOfPhone(String(content.uid)) : undefined
    return user ? { user, detailId: content?.detailId } : { problem: '登录信息无效或已过期，请从 Welmo 重新进入商城' }
  }

  const show: Parameters<typeof site>[1] = (request, response, { pathname, searchParams }) => {
    const merchant = searchParams.get('merId')
    if (merchant && merchant !== merchantCode) return sendPage(response, '商城', errorCard('商户不存在'), 404)
    // Only guests come with a `merId`. The cookie of an earlier user must not sign them in.
    const { user, detailId, problem } = readVisitor(searchParams.get('token'), merchant ? '' : request.headers.cookie)
    // The pages are functions, so that just the requested one is built.
    const pages: Record<string, () => string> = {
      '': () => detailId ? detail(detailId) : list(),
      [detailPath]: () => detail(searchParams.get('id')),
      '/pages/activity/status/index': () => sharedPage(searchParams),
      '/pages/goods/order_details/index': () => orderPage(world, user, request, searchParams),
      '/pages/goods/order_payment/index': () => paymentPage(world, user, request, searchParams),
    }
    // Removes "/mall" at the start and a slash at the end: "/mall/" becomes the empty key of the
    // start page, and the other pages work with or without "/mall".
    const page = pages[pathname.replace(/^\/mall|\/$/g, '')]
    if (!page) return sendPage(response, '商城', errorCard('页面不存在'), 404)
    // Without a user the cookie is emptied, which signs out an earlier one.
    response.setHeader('Set-Cookie', `mall=${user ? world.createToken(user.phonenumber) : ''}; Path=/; HttpOnly`)
    const welcome = user ? headerCard(`${user.nickName}，欢迎光临`, '会员价已生效') : headerCard('欢迎光临', '登录后下单享会员价')
    // An invalid token doesn't block the page: the error takes the place of the greeting, and the
    // page is shown as for a guest.
    sendPage(response, '臻选商城', (problem ? errorCard(problem) : welcome) + page())
  }
  site('/mall', show)
  site('/pages/', show)
}

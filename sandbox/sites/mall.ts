/** The mall: an outside site, and what it recommends to the app. */
import type { MallGoods } from '../../src/api/mall.ts'
import { pageOf, type Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { tokenOf } from '../world.ts'
import { complaint, escapeHtml, greeting, readToken, sendPage } from './webPage.ts'

const merchantCode = '3'

const offers: [name: string, icon: string, price: number, otPrice?: number, tags?: string, sales?: number][] = [
  ['赣南脐橙 5斤装 单果80mm起', 'tangerine', 29.9, 39.9, '产地直发', 2318],
  ['东北五常大米 稻花香2号 5kg', 'cooked-rice', 59.9, 79, '新米上市', 1864],
  ['农家散养土鸡蛋 30枚', 'egg', 36.8, 45, '坏一赔二', 3021],
  ['临安山核桃仁 250g', 'chestnut', 49.9, undefined, '手剥果仁', 412],
  ['西湖龙井 明前特级 100g', 'teacup-without-handle', 168, 218, '产地直发', 96],
  ['阳澄湖大闸蟹 公4两母3两 6只', 'crab', 199, 268, '鲜活到家', 754],
  ['鲜牛奶 950ml×2瓶 当日达', 'glass-of-milk', 25.8, 29.8, '每日现配', 1530],
  ['红富士苹果 12枚礼盒', 'red-apple', 39.9, undefined, '脆甜多汁', 688],
  ['手工鲜肉水饺 500g×3袋', 'dumpling', 42, 54, '当天现包', 921],
  ['象山基围虾 净重1kg', 'shrimp', 88, 108, '船冻锁鲜', 347],
  ['竹浆抽纸 130抽×24包', 'roll-of-paper', 32.9, 49.9, undefined, 5210],
  ['植萃洗手液 500ml×3瓶', 'lotion-bottle', 27.9, 35, '温和不刺激', 803],
  ['软毛护龈牙刷 8支家庭装', 'toothbrush', 19.9, undefined, undefined, 1276],
  ['加厚折叠晴雨伞 十骨', 'umbrella', 45, 69, '抗风加固', 266],
  ['新西兰金奇异果 16枚', 'kiwi-fruit', 69.9, 89, '维C之王', 530],
  ['丹东草莓 3斤装 顺丰冷链', 'strawberry', 79, 99, '坏果包赔', 1102],
  ['洋槐蜂蜜 500g 玻璃瓶', 'honey-pot', 46, undefined, '自家蜂场', 158],
  ['全麦吐司 400g×2袋', 'bread', 18.8, 23.8, '0添加蔗糖', 947],
  ['黑山猪五花肉 1kg', 'cut-of-meat', 52, 62, '检疫合格', 385],
  ['有机时蔬盲盒 6种 3kg', 'leafy-green', 39.8, 49.8, '当日采摘', 1420],
  ['云南小土豆 5斤装', 'potato', 12.9, undefined, undefined, 877],
  ['智利车厘子 JJ级 2斤', 'cherries', 89, 119, '空运直达', 612],
  ['香菇干货 250g', 'mushroom', 29, 36, '肉厚无根', 203],
  ['LED护眼台灯泡 3只装', 'light-bulb', 24.9, 39, undefined, 441],
  ['纯棉四件套 1.8m床', 'bed', 259, 399, '亲肤60支', 87],
  ['儿童护脊书包 1至3年级', 'backpack', 129, 169, '减负设计', 74],
  ['绿萝盆栽 带盆两株', 'potted-plant', 19.9, 29.9, '好养护', 1033],
  ['陪睡小熊 45cm', 'teddy-bear', 59, undefined, '可机洗', 0],
  ['不粘炒锅 32cm 燃气电磁通用', 'shallow-pan-of-food', 149, 199, undefined, 318],
  ['手提菜篮 加厚竹编', 'basket', 35, undefined, undefined, 41],
]

const goods = offers.map(([name, icon, price, otPrice, tags, sales = 0], index): MallGoods => ({
  id: String(index + 1), name, price, otPrice, tags, sales, hot: sales > 1500,
  image: `photo/${icon}.jpg?seed=mall${index}&size=600x600`,
}))

const picture = ({ image }: MallGoods) => `<img src="/cdn/mall/${escapeHtml(image)}" alt="">`
const price = ({ price, otPrice }: MallGoods) => `<span class="price">¥${price}</span>${otPrice ? `<del>¥${otPrice}</del>` : ''}`
const detailPath = '/pages/goods/goods_details/index'

const card = (item: MallGoods) =>
  `<a class="card" href="/mall${detailPath}?id=${item.id}">${picture(item)}${escapeHtml(item.name)}<br>${price(item)}</a>`
const list = () => `<main class="grid">${goods.map(card).join('')}</main>`

function detail(id: unknown) {
  const item = goods.find(item => item.id === String(id))
  if (!item) return complaint('商品已下架')
  return `<article class="card">${picture(item)}<h1>${escapeHtml(item.name)}</h1>${price(item)}
    <p><small>${escapeHtml(item.tags ?? '品质保证')} · 已售${item.sales}</small></p></article>
    <p class="card">满 99 元包邮，下单后 24 小时内发出；生鲜坏果拍照即赔。</p><a class="card" href="/mall">查看全部商品</a>`
}

const shared = (query: URLSearchParams) => query.get('gt')
  ? `<section class="card"><h1>邻居喊你来拼团</h1><p>还差 1 人成团，剩余 2 小时</p></section>${detail(query.get('pt'))}`
  : `<section class="card"><h1>订单${escapeHtml(query.get('orderNo'))}</h1><p>商家正在备货，预计明天送达</p></section>`

export function mall({ world, get, site }: Sandbox) {
  get('/app/ecommerce/mall/goods/recommend', ({ query }) => pageOf(goods, query))

  /** Who visits: named by the app's token, or by the cookie of an earlier page. */
  function readVisitor(token: string | null, cookie = '') {
    if (!token) return { user: world.userOfToken(/mall=([^;]+)/.exec(cookie)?.[1]) }
    const content = readToken(token, settings.VITE_MALL_KEY, settings.VITE_MALL_IV)
    const known = content?.appId === settings.VITE_MALL_APP_ID && String(content?.merchantCode) === merchantCode
    const user = known ? world.userOfPhone(String(content.uid)) : undefined
    return user ? { user, detailId: content?.detailId } : { problem: '登录信息无效或已过期，请从 Welmo 重新进入商城' }
  }

  const show: Parameters<typeof site>[1] = (request, response, { pathname, searchParams }) => {
    const merchant = searchParams.get('merId')
    if (merchant && merchant !== merchantCode) return sendPage(response, '商城', complaint('商户不存在'), 404)
    const { user, detailId, problem } = readVisitor(searchParams.get('token'), merchant ? '' : request.headers.cookie)
    const pages: Record<string, () => string> = {
      '': () => detailId ? detail(detailId) : list(),
      [detailPath]: () => detail(searchParams.get('id')),
      '/pages/activity/status/index': () => shared(searchParams),
    }
    const page = pages[pathname.replace(/^\/mall|\/$/g, '')]
    if (!page) return sendPage(response, '商城', complaint('页面不存在'), 404)
    response.setHeader('Set-Cookie', `mall=${user ? tokenOf(user.phonenumber) : ''}; Path=/; HttpOnly`)
    const welcome = user ? greeting(`${user.nickName}，欢迎光临`, '会员价已生效') : greeting('欢迎光临', '登录后下单享会员价')
    sendPage(response, '臻选商城', (problem ? complaint(problem) : welcome) + page())
  }
  site('/mall', show)
  site('/pages/', show)
}

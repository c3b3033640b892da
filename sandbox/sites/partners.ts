/*
 * Plays the sites of other providers that open from the app, with two ways of signing in. Pages
 * below /outside/ take a token from the address and read the user's phone number from it on each
 * request. For pages below /partner/, getRedirectUrl stores a ticket with the user and adds it to
 * the address; the page accepts it once and sets a cookie for later requests. Both kinds show a
 * list of cards below a greeting or an error.
 */
import { randomUUID } from 'node:crypto'
import { iconOf } from '../ground/pictures.ts'
import { partnerOrigin, Refusal, type Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import type { User } from '../world.ts'
import { errorCard, headerCard, readToken, sendPage } from './webPage.ts'

/**
 * Without a link, href is '' and the && leaves the whole attribute out.
 */
const itemCard = ([title, text, icon, href = '']: string[]) => `<a class="card row" ${href && `href="${href}"`}>
  <img src="${iconOf(icon)}" alt=""><div><strong>${title}</strong><br><small>${text}</small></div></a>`

const pages: Record<string, { title: string, items: string[][] }> = {
  classes: {
    title: '社区课堂',
    items: [
      ['老年人智能手机班', '每周二 9:30 · 江畔云庭党群中心', 'device-mobile'],
      ['亲子烘焙：姜饼人', '周六 14:00 · 还剩 4 个名额', 'cookie'],
      ['书法入门十讲', '每周四 19:00 · 自带毛笔', 'pen-nib'],
      ['八段锦晨练', '每天 7:00 · 中心花园', 'person-simple-tai-chi'],
    ],
  },
  hospital: {
    title: '预约挂号',
    items: [
      ['儿科 · 沈佳宁', '周一、三、五上午 · 余 6 个号', 'baby'],
      ['心血管内科 · 顾明远', '周一、二、四上午 · 余 3 个号', 'heart'],
      ['骨科 · 韩松', '周二、五、六上午 · 余 8 个号', 'bone'],
      ['我的挂号', '暂无待就诊的号', 'ticket'],
    ],
  },
  festival: {
    title: '邻里好物节',
    items: [
      ['满 99 元包邮', '全场商品，活动期间不限次数', 'truck'],
      ['邻居都在买', '土鸡蛋、脐橙、五常大米低至 7 折', 'shopping-bag'],
      ['每晚八点抢券', '满 50 减 10，数量有限', 'ticket'],
    ],
  },
}

/** Only pages below `path` get a ticket that signs the user in. */
const clients: Record<string, { title: string, path: string, items: string[][], inner: Record<string, string[][]> }> = {
  culture: {
    title: '滨江文化云',
    path: '/partner/culture/',
    items: [
      ['滨江博物馆 · 宋韵特展', '周二至周日 9:00-17:00，免费预约', 'bank'],
      ['周末音乐会', '本周六 19:30 · 滨江文化中心', 'music-notes'],
      ['图书馆新书速借', '凭市民卡借阅，送书到家', 'books'],
      ['我的预约', '查看已预约的展览和演出', 'calendar-check', '/partner/culture/mine'],
    ],
    inner: { mine: [['宋韵特展', '12 月 26 日 10:00 · 2 人', 'ticket']] },
  },
}

export function partners({ world, get, site }: Sandbox) {
  site('/outside/', (_request, response, { pathname, searchParams }) => {
    const page = pages[pathname.split('/')[2]]
    if (!page) return sendPage(response, '页面不存在', errorCard('页面不存在'), 404)
    const token = searchParams.get('token')
    const phone = token && readToken(token, settings.VITE_PARTNER_KEY, settings.VITE_PARTNER_IV)?.phone
    const user = world.userOfPhone(String(phone))
    const problem = token ? '登录信息无效或已过期，请从 Welmo 重新进入' : '缺少登录信息，请从 Welmo 进入'
    // The page's cards follow in both cases; a failed login changes only the head.
    const head = user ? headerCard(`${user.nickName}，您好`, '已通过 Welmo 登录') : errorCard(problem)
    sendPage(response, page.title, head + page.items.map(itemCard).join(''))
  })

  // Held in memory for one call of partners, so a restart ends all open tickets.
  const tickets = new Map<string, { client: string, user: User }>()

  get('/app/sso/getRedirectUrl', ({ user, query: { appId, redirect }, origin }) => {
    const client = clients[appId]
    // new URL would throw on text that isn't an address, hence canParse. It also resolves dots, so
    // the path '/partner/culture/../x' is compared as '/partner/x' and refused.
    const target = URL.canParse(redirect) ? new URL(redirect) : undefined
    if (!client || target?.origin !== partnerOrigin(origin) || !target.pathname.startsWith(client.path)) throw new Refusal('未授权的第三方应用')
    const ticket = randomUUID()
    tickets.set(ticket, { client: appId, user })
    target.searchParams.set('ticket', ticket)
    return target.href
  })

  site('/partner/', ({ headers }, response, { pathname, searchParams }) => {
    const [, , id, name] = pathname.split('/')
    const client = clients[id]
    if (!client) return sendPage(response, '页面不存在', errorCard('页面不存在'), 404)
    const ticket = searchParams.get('ticket') ?? ''
    const signedIn = tickets.get(ticket)
    // A ticket is used up at the first try, even if it was made for another client.
    tickets.delete(ticket)
    const [, cookieToken] = /partner=([^;]+)/.exec(headers.cookie ?? '') ?? []
    // After a reload the address still has the used ticket, and then the cookie tells who the user
    // is.
    const user = signedIn?.client === id ? signedIn.user : world.userOfToken(cookieToken)
    if (user) response.setHeader('Set-Cookie', `partner=${world.createToken(user.phonenumber)}; Path=/partner/; HttpOnly`)
    const head = user
      ? headerCard(`${user.nickName}，您好`, '已通过 Welmo 单点登录')
      : errorCard(ticket ? '登录凭证已失效，请从 Welmo 重新进入' : '未登录，请从 Welmo 进入')
    // '/partner/culture/mine' has the name 'mine': a signed-in user sees its list, others see no
    // cards. A name that inner doesn't have leads to the client's general items.
    const inner = client.inner[name]
    sendPage(response, client.title, head + (inner ? (user ? inner : []) : client.items).map(itemCard).join(''))
  })
}

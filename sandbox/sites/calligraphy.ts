/*
 * Runs a course website where a resident enrols by paying in a WeChat mini-program. The page asks
 * the mini-program for a code, gets it back in the address, reloads, and posts it to `/pay`; with
 * the returned `payInfo` it then asks for the payment itself. The user is read from the address's
 * token on each request, and `paid` remembers who has enrolled.
 */
import dayjs from 'dayjs'
import { addResidentMenus } from '../ground/mine.ts'
import { startPayment } from '../ground/payments.ts'
import { Refusal, type Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { errorCard, headerCard, readToken, sendPage } from './webPage.ts'

const prefix = '/calligraphy'
/**
 * In yuan. The button shows the same number that is charged.
 */
const price = 68

/**
 * Each load of the page does one step, chosen by what the address contains. Cancelled and failed
 * payments are checked before `mp_code`, so that a code still in the address doesn't create
 * another order. `URLSearchParams` writes spaces as "+", which `decodeURIComponent` would leave as
 * they are, hence the change to "%20". The button is optional because enrolled users don't get
 * one.
 */
const script = `<script>
  // The mini-program writes its answer behind the "#" of the address, which doesn't reload the page by itself.
  addEventListener('hashchange', () => location.reload())
  const query = new URLSearchParams(location.search + '&' + (location.hash.split('?')[1] ?? ''))
  const state = document.querySelector('#state')
  const ask = (action, more) => {
    const query = new URLSearchParams({ action, returnUrl: location.href, title: '书法课', ...more }).toString().replaceAll('+', '%20')
    parent.postMessage({ action: 'openNativePage', params: { page: '/pagesSub/pay/mpPayBridge?' + query } }, '*')
  }
  document.querySelector('button')?.addEventListener('click', () => {
    if (/miniProgram/i.test(navigator.userAgent)) ask('requestCode', { requestId: String(Date.now()) })
    else state.textContent = '请在微信小程序中打开并付款'
  })
  if (query.get('mp_pay_status') === 'cancel') state.textContent = '已取消支付，名额为您保留'
  else if (query.get('mp_pay_status') === 'fail') state.textContent = '支付失败：' + query.get('mp_pay_msg')
  else if (query.get('mp_code')) {
    state.textContent = '正在下单…'
    fetch('${prefix}/pay?' + query, { method: 'POST' }).then(answer => answer.json()).then(({ msg, outTradeNo, payInfo }) => {
      if (payInfo) ask('requestPayment', { outTradeNo, payPayload: JSON.stringify(payInfo) })
      else state.textContent = msg
    })
  }
</script>`

export function calligraphy({ world, site }: Sandbox) {
  addResidentMenus(world, '更多服务', [['书法课', 'note-pencil', `sandbox:${prefix}`, '4']])
  // Holds user IDs, so a repeated `onPaid` changes nothing.
  const paid = new Set<string>()

  site(prefix, (request, response, { pathname, searchParams, origin }) => {
    // If the token can't be read, this becomes the text "undefined", which is no phone number, so
    // no user is found.
    const phone = String(readToken(searchParams.get('token') ?? '', settings.VITE_PARTNER_KEY, settings.VITE_PARTNER_IV)?.phone)
    const user = world.userOfPhone(phone)
    if (pathname !== `${prefix}/pay`) {
      const isPaid = user && paid.has(user.userId)
      const action = isPaid ? '<strong>报名成功</strong><br>周四晚上见' : `<button>微信支付 ¥${price}</button>`
      return sendPage(response, '书法课', user
        ? headerCard('书法入门十讲', `${user.nickName}，每周四 19:00 · 自带毛笔`) + `<section class="card">${action}<p id="state"></p></section>${script}`
        : errorCard('登录信息无效或已过期，请从 Welmo 重新进入'))
    }
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    try {
      const code = searchParams.get('mp_code')
      if (request.method !== 'POST' || !user || !code) throw new Refusal('请重新打开页面')
      const { userId } = user
      response.end(JSON.stringify(startPayment(world, {
        orderNo: `SF${dayjs().format('YYYYMMDDHHmmss')}`, userId, subject: '书法入门十讲', amount: price,
        isPaid: () => paid.has(userId), onPaid: () => void paid.add(userId),
      }, { channelCode: 'WECHAT', code }, origin)))
    } catch (error) {
      // Errors without a `msg` get a general text. The script shows `msg` whenever `payInfo` is
      // missing.
      response.end(JSON.stringify({ msg: (error as Refusal).msg ?? '系统繁忙' }))
    }
  })
}

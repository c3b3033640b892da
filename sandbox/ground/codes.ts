/*
 * Serves a page of sample QR codes for trying out the app's scanner, and answers the call for a
 * user's personal code. The samples are built anew for each page view, turned into cards, and sent
 * with a small style and script. Each card loads its picture from a second address of the same
 * site, which draws whatever text is in its query, so no picture is stored. Personal codes and
 * some shop addresses are encrypted first, with separate keys from the settings.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { createCipheriv } from 'node:crypto'
import encodeQR from 'qr'
import type { Sandbox } from '../http.ts'
import { settings } from '../settings.ts'
import { escapeHtml, sendPage } from '../sites/webPage.ts'
import { inviteQrContentOf } from '../features/account/invites.ts'
import { firstVoucherCode } from '../features/points/pointsVouchers.ts'
import { exchangeCodes } from '../features/serviceOrders/servicePackages.ts'

/**
 * Encrypts with AES-128 in CBC mode, so `key` and `iv` must each be 16 bytes long, or
 * `createCipheriv` throws.
 */
function encrypt(text: string, key: string, iv: string, encoding: 'hex' | 'base64url') {
  const cipher = createCipheriv('aes-128-cbc', key, iv)
  // `update` must run before `final`, which returns the padded last block. Both need the same
  // encoding, because the cipher holds back bytes that don't yet fill a base64 group. A text of 20
  // bytes becomes 32 bytes, or 64 hex digits.
  return cipher.update(text, 'utf8', encoding) + cipher.final(encoding)
}

const toTime = (time: Dayjs) => time.format('YYYY-MM-DD HH:mm:ss')

/**
 * The code is valid for one minute from `start`. The default is evaluated on each call, so a new
 * code starts now. A `start` one hour ago gives a code that ended 59 minutes ago.
 */
const personalCode = (phonenumber: string, start = dayjs()) =>
  JSON.stringify({ type: 'personalQrCode', phonenumber, startTime: toTime(start), endTime: toTime(start.add(1, 'minute')) })

/**
 * Personal codes and shop addresses differ in key, vector and encoding: base64url here, hex for
 * addresses. Swapping the helpers would give text that the other side can't read.
 */
const encryptCode = (code: string) => encrypt(code, settings.VITE_QR_KEY, settings.VITE_QR_IV, 'base64url')
const encryptAddress = (address: string) => encrypt(address, settings.VITE_RECORD_KEY, settings.VITE_RECORD_IV, 'hex')

/**
 * A `code` that is an object is turned into JSON later, while a string is used exactly as it
 * stands. That makes links, encrypted codes and deliberately broken JSON possible.
 */
type Sample = [name: string, code: object | string, note?: string]

const washMachine = (machineno: string) => ({ type: 'washCar', params: `machineno=${machineno}` })
/**
 * Base64url has no `+`, `/` or `=`, so the encoded JSON can stand in the query without further
 * escaping.
 */
const venuePath = (biz: string) =>
  `/venue?scene=${Buffer.from(JSON.stringify({ v: 1, biz, cid: '101', vid: '1', t: '1' })).toString('base64url')}`

/**
 * A function rather than a constant, because links need the origin of the current request and
 * personal codes expire after a minute. The two exchange samples take the first and second key of
 * `exchangeCodes`, so that using up one leaves the other.
 */
const samples = (origin: string): Record<string, Sample[]> => ({
  打开页面: [
    ['访客通行证', { type: 'visitor', id: '1' }],
    ['访客邀请函', { id: '1', type: 'invitation', other: {} }],
    ['借用物品', { type: 'rentalBorrow', params: 'id=1&name=电动螺丝刀&rentalBorrowType=1', communityId: '101' }],
    ['装修凭证', { type: 'renovation', id: '1' }],
    ['服务点收款', { type: 'chargeServicePointPay', params: 'servicePointId=1' }, '云庭社区食堂'],
    ['活动场地', origin + venuePath('activity')],
    ['健身场馆', origin + venuePath('fitness')],
    ['餐饮包厢', origin + venuePath('catering')],
  ],
  自助洗车: [
    ['洗车机', washMachine('100001')],
    ['自助工位', washMachine('200001'), '通电 20 分钟'],
    ['快速工位', washMachine('200002'), '通电 1 分钟'],
    ['使用中的洗车机', washMachine('100002'), '不能进入'],
    ['会中途停止的洗车机', washMachine('100003')],
    ['没有价格的洗车机', washMachine('100004'), '不能支付'],
    ['已拆除的洗车机', washMachine('100099'), '查不到'],
  ],
  直接办理: [
    ['活动签到', { type: 'volunteer', id: '3' }, '王晓梅的报名，物业人员扫'],
    ['志愿服务签到', { type: 'volunteer', id: '1' }, '王晓梅的报名，物业人员扫'],
    ['邀请好友', inviteQrContentOf('2'), '陈建国的邀请码'],
    ['卡券兑换', { exchangeCode: [...exchangeCodes.keys()][0] }, '只能兑换一次'],
    ['卡券兑换链接', `${origin}/card?redeemCode=${[...exchangeCodes.keys()][1]}`, '只能兑换一次'],
    ['个人码', encryptCode(personalCode('13800000001')), '收银员扫，一分钟内有效，刷新换新'],
    ['积分商品券', firstVoucherCode, '物业人员在积分核销里扫'],
    ['明文个人码', personalCode('13800000002'), '收银员扫，一分钟内有效，刷新换新'],
  ],
  商城与点餐: [
    ['商品', { type: 'scanDetail', params: { detailId: '3', code: '3' } }, '从首页扫'],
    ['拼团', `${origin}/pages/activity/status/index?gt=1&pt=2&rd=3`, '从首页扫'],
    ['订单分享', `${origin}/pages/activity/status/index?orderNo=M20260001`, '从首页扫'],
    ['商品分享', `${origin}/pages/goods/goods_details/index?id=5&mt=2`, '从首页扫'],
    ['餐桌', { type: 'rms_table', params: 'tableNo=A12' }],
    ['餐桌，加密地址', { type: 'rms_table', params: 'tableNo=B03', requestUrl: encryptAddress(`${origin}/tables?shop=2`) }],
  ],
  别处的码: [
    ['未绑定的小区', { type: 'rentalBorrow', params: 'id=2', communityId: '104' }, '提示先绑定房屋'],
    ['别家商城', 'https://mall.example.com/pages/goods/goods_details/index?id=5&mt=2', '不打开'],
    ['别家商户', { type: 'scanDetail', params: { detailId: '3', code: '99' } }, '不打开'],
    ['别家点餐', { type: 'rms_table', params: 'tableNo=1', requestUrl: 'https://order.example.com/' }, '不打开'],
    ['别家点餐，加密地址', { type: 'rms_table', params: 'tableNo=1', requestUrl: encryptAddress('https://order.example.com/') }, '不打开'],
    ['普通网页', 'https://www.example.com/'],
  ],
  坏码: [
    ['未知类型', { type: 'constructor', id: '1' }],
    ['残缺的码', '{"type":"visitor","id":'],
    ['越界的编号', { type: 'visitor', id: '../../userHouseInfo/1?x=1&id=2#' }, '按原样当作编号'],
    ['过期个人码', encryptCode(personalCode('13800000001', dayjs().subtract(1, 'hour')))],
    ['未生效个人码', personalCode('13800000001', dayjs().add(1, 'hour'))],
  ],
})

const style = `<style>
  .codes { display: grid; grid-template-columns: repeat(auto-fill, minmax(180px, 1fr)); gap: 12px }
  .codes .card { margin: 0; text-align: center } .codes img { border-radius: 0; image-rendering: pixelated }
  h2 { margin: 28px 0 12px; font-size: 17px }
  button, .codes a { padding: 6px 12px; border: 0; border-radius: 20px; background: #fff3e6; color: #ff8705 }
  button, .codes a { font: inherit; font-size: 13px; cursor: pointer }
  small { display: block; min-height: 18px; margin-bottom: 8px }
</style>`
/**
 * One listener on the document serves all the copy buttons, and clicks on elements without
 * `data-text` are ignored. Browsers offer `navigator.clipboard` only in secure contexts, so over
 * plain HTTP from a phone the text is shown in a prompt to be copied by hand.
 */
const script = `<script>document.addEventListener('click', async ({ target }) => {
  if (!target.dataset.text) return
  if (!navigator.clipboard) return prompt('请复制', target.dataset.text)
  await navigator.clipboard.writeText(target.dataset.text)
  target.textContent = '已复制'
  setTimeout(() => (target.textContent = '复制'), 1000)
})</script>`

function toCard([name, code, note = '']: Sample) {
  const text = typeof code === 'string' ? code : JSON.stringify(code)
  // Encoding keeps the whole code in one parameter: the `&` in `id=1&name=…` would otherwise end
  // it after `id=1`. The result is then escaped again for the HTML attributes.
  const picture = `/codes/picture?text=${encodeURIComponent(text)}`
  return `<figure class="card"><img src="${escapeHtml(picture)}" alt="" loading="lazy">
    <figcaption>${name}<small>${note}</small></figcaption>
    <button data-text="${escapeHtml(text)}">复制</button> <a href="${escapeHtml(picture)}" download="${name}.gif">下载</a></figure>`
}

export function codes({ get, site }: Sandbox) {
  /** Half of the users get the older, unencrypted code. */
  get('/app/user/personalQrCode', ({ user }) => {
    // The code is made anew for each request, so refreshing in the app starts another minute.
    const code = personalCode(user.phonenumber)
    // User 1 has an odd number and gets the encrypted code, user 2 gets plain JSON. The samples
    // for the phone numbers ending in 1 and 2 follow the same split.
    return Number(user.userId) % 2 ? encryptCode(code) : code
  })

  // The handler gets both the page and its pictures, so the picture path has to be tested first;
  // any other path under it shows the page.
  site('/codes', (_request, response, { pathname, origin, searchParams }) => {
    if (pathname === '/codes/picture') {
      response.setHeader('Content-Type', 'image/gif')
      // Each module is drawn 5 pixels wide with a margin of 3 modules, which leaves the scanner a
      // quiet zone. A request without `text` is treated as an empty one.
      return response.end(encodeQR(searchParams.get('text') ?? '', 'gif', { ecc: 'medium', border: 3, scale: 5 }))
    }
    const groups = Object.entries(samples(origin)).map(([title, list]) =>
      `<h2>${title}</h2><div class="codes">${list.map(toCard).join('')}</div>`)
    sendPage(response, '扫码样本', `${style}<h1>扫码样本</h1><p>用手机上的 Welmo 扫，或在浏览器的扫一扫里选图片、粘贴内容。</p>${groups.join('')}${script}`)
  })
}

/*
 * Serves a partner website for trying out the app's bridge: each button calls one method and shows
 * the result as JSON. The page is built from `trials` and `links`, and `script` runs in the
 * browser. A payment crosses both sides: the script creates an order by POST, pays through the
 * bridge, then asks the server whether the order is paid. The server learns this through the
 * callback that it gave to `startPayment`, so the page doesn't rely on what the bridge call
 * returned.
 */
import { startPayment } from '../ground/payments.ts'
import { Refusal, type Sandbox } from '../http.ts'
import { headerCard, sendPage } from './webPage.ts'

/**
 * The picture is inside the address itself, so the trials that need an image don't depend on a
 * file from a server.
 */
const dot = 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z/C/HgAGgwJ/lK3Q6wAAAABJRU5ErkJggg=='

/** This page may have another host name than the app, such as partner.localhost. */
const appOf = (origin: string) => origin.replace(/\/\/[\w-]+\.localhost/, '//localhost')

/**
 * Each row becomes one button. The parameters are written as JSON into an attribute with single
 * quotes, so their texts must not contain an apostrophe. Connecting to a Bluetooth device needs a
 * search first, because its row has no device ID.
 */
const trials: [title: string, method: string, params?: object][] = [
  ['握手', 'bridge.handshake'], ['运行环境', 'app.getEnv'], ['全部能力', 'app.getSupportedMethods'], ['检查更新', 'app.checkVersion'],
  ['扫码', 'media.scanCode'], ['保存图片', 'media.saveImage', { image: dot }], ['选择图片', 'media.chooseImage', { count: 2 }],
  ['用户信息', 'user.getInfo'], ['当前小区', 'community.getCurrent'], ['打开应用页面', 'route.openNative', { page: '/pagesSub/mime/about' }],
  ['定位', 'location.get'], ['选择位置', 'location.choose'],
  ['查看位置', 'location.open', { latitude: 30.2084, longitude: 120.2103, name: '江畔云庭', address: '听雨路78号' }],
  ['分享到微信', 'share.wechat', { title: 'Welmo', href: 'https://example.com', imageUrl: dot }],
  ['打开小程序', 'share.miniProgram', { appId: 'wx0000sandbox01' }],
  ['微信客服', 'device.openWecomService', { corpId: 'ww0000sandbox', url: 'https://work.weixin.qq.com/kfid/sandbox' }],
  ['打电话', 'device.makePhoneCall', { phoneNumber: '0571-86660110' }], ['复制', 'device.setClipboard', { text: 'Welmo' }],
  ['震动', 'device.vibrate'],
  ['打开外部链接', 'device.openExternalUrl', { url: 'https://example.com' }], ['权限', 'permission.request', { permissionKeys: ['camera'] }],
  ['提示', 'ui.showToast', { title: '来自网页的提示' }], ['弹窗', 'ui.showModal', { title: '提示', content: '来自网页的询问' }],
  ['改标题', 'ui.setNavigationBarTitle', { title: '能力演示' }], ['单点登录票据', 'sso.getTicket', { appId: 'culture' }],
  ['验证支付密码', 'pay.verifyPassword', { amount: 1 }], ['重置支付密码', 'pay.resetPassword'],
  ['蓝牙权限', 'ble.requestBluetoothPermission'], ['准备蓝牙', 'ble.init'], ['附近蓝牙设备', 'ble.scanDevices', { scanTime: 5000, showEmptyName: true }],
  ['停止搜索', 'ble.stopScan'], ['连接上次的设备', 'ble.restoreLastDevice'], ['蓝牙状态', 'ble.getConnectionState'],
  ['连接找到的设备', 'ble.connectDevice'], ['读取电量', 'ble.readData', { serviceId: '180F', characteristicId: '2A19' }],
  ['接收设备数据', 'ble.subscribeDevice'], ['停止接收', 'ble.unsubscribeDevice'], ['写入设备', 'ble.writeData', { data: [1, 2, 3] }],
  ['蓝牙信号', 'ble.readRssi'], ['断开设备', 'ble.disconnectDevice'], ['蓝牙设置', 'ble.openBluetoothSettings'],
  ['页面状态', 'webview.getState'], ['后退', 'webview.back'], ['前进', 'webview.forward'], ['刷新', 'webview.reload'], ['关闭', 'webview.close'],
]

/**
 * These are plain links with schemes other than http, so a tap starts a navigation instead of a
 * bridge call.
 */
const links = [
  ['打电话', 'tel:057186660110'], ['写邮件', 'mailto:service@example.com'],
  ['去支付宝付款', 'alipays://platformapi/startapp'], ['去微信付款', 'weixin://dl/business/'],
]

/**
 * Runs in the browser and uses `CvBridge` at once, so the SDK must be loaded before it. `call`
 * shows an error instead of passing it on and then returns undefined, which is why the upload
 * checks `chosen` first. After a payment the order is loaded even if the call failed. `deviceId`
 * is the first device of the latest `ble.deviceFound` event and is added to the parameters of
 * `ble.connectDevice` alone. Files are shown as "[File]", because JSON would turn them into an
 * empty object.
 */
const script = `
  const log = document.querySelector('#log')
  const show = (name, value) => log.textContent = name + ' ' +
    JSON.stringify(value, (key, part) => part instanceof File ? '[File]' : part, 1)
  async function call(method, params) {
    show(method, '…')
    try { const data = await CvBridge.invoke(method, params); show(method, { ok: data }); return data }
    catch (error) { show(method, { error }) }
  }
  let deviceId
  CvBridge.getBridge().on('ble.deviceFound', ({ devices }) => deviceId = devices[0].deviceId)
  CvBridge.getBridge().on('ble.data', ({ valueHex }) => show('ble.data', valueHex))
  document.querySelectorAll('button[data-method]').forEach(button =>
    button.onclick = () => call(button.dataset.method, {
    ...button.dataset.method === 'ble.connectDevice' && { deviceId }, ...JSON.parse(button.dataset.params) }))
  document.querySelector('#pay').onclick = async () => {
    const order = await (await fetch('/bridge/order', { method: 'POST' })).json()
    const loadOrder = () => fetch('/bridge/order?id=' + order.outTradeNo).then(reply => reply.json())
    await call('pay.allinpay', { amount: order.amount, outTradeNo: order.outTradeNo, paymentParams: order.paymentParams })
    const { paid } = await loadOrder()
    document.querySelector('#paid').textContent = paid ? '订单已支付' : '订单未支付'
  }
  document.querySelector('#upload').onclick = async () => {
    const chosen = await call('media.chooseImage')
    if (chosen) await call('file.upload', { filePath: chosen.tempFilePaths[0] })
  }
  CvBridge.getBridge().on('app.resume', () => document.querySelector('#resumed').textContent = '应用已返回前台')`

export function bridge({ world, site, get }: Sandbox) {
  // The key is the `outTradeNo`. The payment callbacks hold the same object as the map, so a
  // change of `paid` shows up in the next lookup.
  const orders = new Map<string, { paid: boolean }>()
  // The ticket names the user and the application: user 7 and "culture" give "ticket-7-culture". A
  // missing or empty `appId` is refused.
  get('/app/sso/getTicket', ({ user, query }) => {
    if (!query.appId) throw new Refusal('缺少应用')
    return `ticket-${user.userId}-${query.appId}`
  })

  site('/bridge', (request, response, { pathname, searchParams, origin }) => {
    if (pathname === '/bridge/order') {
      response.setHeader('Content-Type', 'application/json; charset=utf-8')
      // Requests other than POST ask for the state of an order. An unknown or missing ID counts as
      // unpaid instead of failing, so the script can read `paid` in either case.
      if (request.method !== 'POST') return response.end(JSON.stringify(orders.get(searchParams.get('id') ?? '') ?? { paid: false }))
      const outTradeNo = `B${Date.now()}`
      const order = { paid: false }
      orders.set(outTradeNo, order)
      // The partner's server knows WeChat's users from its own login.
      const code = request.headers['user-agent']?.includes('miniProgram') ? 'known' : ''
      // The two callbacks are the payment's access to this order: `isPaid` reads the flag and
      // `onPaid` sets it. The default for `payUrl` keeps the `startsWith` below from failing when
      // neither field is returned.
      const { payInfo, payUrl = '{}' } = startPayment(world, {
        orderNo: outTradeNo, userId: '1', subject: '合作网站订单', amount: 9.9, isPaid: () => order.paid, onPaid: () => void (order.paid = true),
      }, { channelCode: 'WECHAT', code }, origin) as { payInfo?: object, payUrl?: string }
      // The bridge gets `payInfo` if there is one. Otherwise `payUrl` is passed on if it is JSON
      // text beginning with a brace, while a web address is replaced by "{}".
      return response.end(JSON.stringify({ outTradeNo, amount: 9.9, paymentParams: payInfo ?? (payUrl.startsWith('{') ? payUrl : '{}') }))
    }
    // Rows without parameters get an empty object, so that `JSON.parse` in the script has
    // something to read.
    const buttons = trials.map(([title, method, params = {}]) =>
      `<button class="card" data-method="${method}" data-params='${JSON.stringify(params)}'>
      ${title}<br><small>${method}</small></button>`).join('')
    // The order of the parts matters: the script looks up its elements as soon as it runs, so they
    // must come before it, and the SDK comes from the app's own host. The buttons for paying and
    // uploading have no `data-method`, so the general click handler skips them and they keep their
    // own.
    sendPage(response, '能力演示', headerCard('合作网站', '每个按钮调用应用的一种能力，结果显示在下方。')
    + `<div class="grid">${buttons}<button class="card" id="pay">下单并支付 ¥9.90<br><small>pay.allinpay</small></button>
        <button class="card" id="upload">选图并上传<br><small>file.upload</small></button></div>
        <p class="card">${links.map(([title, href]) => `<a href="${href}">${title}</a>`).join('　')}</p>
        <p class="card" id="paid"></p><p class="card" id="resumed"></p>
      <pre class="card" id="log" style="white-space:pre-wrap;overflow-wrap:anywhere"></pre>
        <script src="${appOf(origin)}/static/bridge/cv-bridge-sdk.js"></script><script>${script}</script>`)
  })
}

/*
 * Plays WeChat with the app's own dialogs. Sharing reports its result in `errMsg`, and a
 * mini-program's path decides between the payment app and a mere notice.
 */
import { onAnyPage } from '../dialogs'
import { shareTypes, type MiniProgramLaunch, type WechatShare } from '../wechat'
import { showPaymentApp } from './paymentApps'

const title = '微信（模拟）'

export const installed = async () => true

export async function share({ title: name, summary, type }: WechatShare) {
  const text = name || summary || (type === shareTypes.picture ? '[图片]' : '')
  const choice = await onAnyPage.actionSheet({ title, text, actions: ['发送给朋友'] })
  if (choice === undefined) throw { errMsg: 'share:fail cancel' }
  return { errMsg: 'share:ok' }
}

export async function launchMiniProgram({ id, path = '' }: MiniProgramLaunch) {
  // `pages/pay?reqsn=A1&x=2` gives `A1`. A missing or empty number leads to the notice.
  const order = /[?&]reqsn=([^&]*)/.exec(path)?.[1]
  if (order) void showPaymentApp('wechat', order)
  else await onAnyPage.modal({ title, text: `已打开小程序 ${id}\n${path.split('?')[0]}`, showCancel: false, confirmText: '返回 Welmo' })
}

export async function openCustomerServiceChat() {
  const chat = { title, text: '您好，这里是企业微信客服，请问有什么可以帮您？', showCancel: false, confirmText: '返回 Welmo' }
  // The function is done before the chat appears two seconds later.
  setTimeout(() => void onAnyPage.modal(chat), 2000)
}

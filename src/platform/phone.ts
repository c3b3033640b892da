import { copyText } from './clipboard'
import { pageDialogs, toast } from './dialogs'
import { untilUserReturns } from './lifecycle'
import { createPageCheck } from './pages/openPages'
import { mayOpenApp } from './secondTap'
import { canSimulate, defineService } from './service'
import { isInWeixin, os } from './system'

export interface Phone {
  dial: (number: string) => Promise<unknown>
}

const openDialler = (number: string) => void (location.href = `tel:${number.replaceAll('#', '%23')}`)

async function showNumber(number: string) {
  const options = { title: number, text: '如果这台设备不能拨打，请使用其他电话', confirmText: '复制', cancelText: '关闭' }
  const { confirm } = await pageDialogs().modal(options)
  if (confirm) await copyText(number)
}

let latestCall = {}

/** Many tablets can't call, and Android doesn't tell the app. */
async function showNumberIfNothingOpens(number: string) {
  const call = latestCall = {}
  const isOnTop = createPageCheck()
  const hadFocus = document.hasFocus()
  const hasLeft = await untilUserReturns(4000)
  // If the phone asks which app or SIM card should call, our app stays visible, but loses the focus.
  const hasOpened = hasLeft || document.hasFocus() !== hadFocus
  if (!hasOpened && call === latestCall && isOnTop()) void showNumber(number)
}

const dialler: Phone = {
  async dial(number) {
    if (!await mayOpenApp({ text: `将拨打 ${number}`, confirmText: '拨打' })) return
    openDialler(number)
    // iPhones and WeChat show the number themselves, while the app stays in front.
    if (os !== 'ios' && !isInWeixin) void showNumberIfNothingOpens(number)
  },
}

/** Most computers can't call, so the user also sees the number. */
const computer: Phone = {
  async dial(number) {
    openDialler(number)
    void showNumber(number)
  },
}

export const phone = defineService<Phone>(() => os !== 'web' ? dialler : canSimulate ? import('./simulated/phone') : computer)

export const isMasked = (number: unknown) => String(number).includes('**')

/** Such as "8:30-20:00", "9-18点", "24小时" and "7×24". */
const openingHours =
  /\b(?:(?:\d{1,2}\s*[×x*~～至到\p{Pd}]\s*)?\d{1,2}\s*(?:[:：.]\d{2}(?!\d)|小时|[点时天h])|7\s*[×x*]\s*24(?!\d))/giu

const digits = (least: number, most = least) => `(?:[\\s()（）\\p{Pd}]*\\d){${least},${most}}`
const fullNumbers = [
  `(?:\\+|00)${digits(7, 14)}`, // with the country code
  `(?:86)?1[3-9]${digits(9)}`, // a mobile number
  `[48]00${digits(7)}`, // a hotline
  `0(?:10|2\\d)${digits(8)}`, // with the code of a large city
  `0${digits(6, 11)}`, // with any city code
  `[2-9]${digits(6, 7)}`, // in the same city
]
const shortNumbers = [`\\d${digits(2, 7)}`]
const findFirst = (kinds: string[], text: string) => new RegExp(`(?:^|\\D)(${kinds.join('|')})(?!\\d)`, 'u').exec(text)?.[1]

/** Full numbers are tried first, because the name in front of a number may contain digits. */
function findNumber(text: string) {
  // A text such as "*21*…#" would forward the user's calls to somebody else.
  if (/^\D*[*#]/.test(text)) return
  const numbers = text.replace(openingHours, '|')
  const found = findFirst(fullNumbers, numbers) ?? findFirst(shortNumbers, numbers)
  return found?.replace(/[^\d+]/g, '')
}

/** Returns false if the text contains no number that the app can call. The user then reads so. */
export async function dial(text?: string) {
  const number = isMasked(text) ? undefined : findNumber(String(text ?? ''))
  if (number) await (await phone()).dial(number)
  else toast(isMasked(text) ? '号码不完整，无法拨打' : '该号码无法拨打')
  return Boolean(number)
}

import { version } from '../../package.json'

export const appVersion = { text: `v${version}`, code: Number(version.replaceAll('.', '')) }

const agent = navigator.userAgent
/** An iPad reports that it is a Mac, but no Mac has a touch screen. */
const isIpad = /Macintosh/.test(agent) && navigator.maxTouchPoints > 1

export const os = /OpenHarmony|HarmonyOS/i.test(agent)
  ? 'harmonyos'
  : /iPhone|iPad|iPod/.test(agent) || isIpad ? 'ios' : /Android/.test(agent) ? 'android' : 'web'

/** Chrome, and other browsers and web views that are made from it. */
export const isChromium = agent.includes('Chrome/')

export const isWeixinMiniProgram = /miniProgram/i.test(agent)
/** WeChat's own browser or a mini-program. Neither can open other apps, download files or share by itself. */
export const isInWeixin = isWeixinMiniProgram || /MicroMessenger/i.test(agent)

/** A native shell, a WeChat mini-program or a plain browser. */
export const host = 'Capacitor' in window ? 'app' : isWeixinMiniProgram ? 'mp-weixin' : 'h5'

export const isAndroid = host === 'app' && os === 'android'
export const isIos = host === 'app' && os === 'ios'
export const isHarmony = host === 'app' && os === 'harmonyos'
export const isH5 = host === 'h5'

/*
 * Checks what users read and what callers receive when a share, a mini-program or a customer chat
 * works or fails, and how venue codes become booking routes. One app is opened for the whole file;
 * the WeChat cases then swap the platform's WeChat functions for fakes, call the service and look
 * for the message in the dialogs. The fakes stay until the next swap, so the steps within a test
 * depend on their order. The venue cases need no fakes: they pass data in and compare the answer.
 */
import { waitFor } from '@testing-library/dom'
import { beforeAll, expect, test, vi } from 'vitest'
import { toast } from '@/platform/dialogs'
import { wechat, type Wechat } from '@/platform/wechat'
import { dialogs, openApp, tap } from '~/test/app'
import { buildVenueSceneRoute, parseVenueScene } from '../scan/venueCode'
import { launchMiniProgram, openWecomService, shareToWechat, type ShareRequest } from './wechat'

/**
 * Starts again from four working functions at each call, so an override from an earlier step
 * doesn't linger: after a chat that fails, `phoneWith({})` is enough for one that opens.
 */
const phoneWith = (functions: Partial<Wechat>) => wechat.replace({
  installed: async () => true,
  share: async () => ({ errMsg: 'share:ok' }),
  launchMiniProgram: async () => {},
  openCustomerServiceChat: async () => {},
  ...functions,
})
const failWith = (errMsg: string) => phoneWith({ share: () => Promise.reject({ errMsg }) })
const awaitText = (text: string) => waitFor(() => dialogs().getByText(text))

beforeAll(() => openApp('/pagesSub/healthdiet/healthdiet'))

const page: ShareRequest = { href: 'https://a.cn', imageUrl: 'https://a.cn/i.png' }

test('WeChat gets all the content of a share, and the user gets a message if something is missing or fails', async () => {
  const share = vi.fn(async () => 'sent')
  phoneWith({ share })
  expect(await shareToWechat({ ...page, title: '好物' })).toBe('sent')
  expect(share).toHaveBeenCalledWith({ provider: 'weixin', scene: 'WXSceneSession', type: 0, title: '好物', summary: '', ...page })

  const refused: [ShareRequest | undefined, string][] = [
    [undefined, '分享参数不能为空'],
    [{ href: 'https://a.cn' }, '图文分享必须提供href和imageUrl参数'],
    [{ type: 1 }, '文字分享必须提供分享内容的摘要'],
    [{ type: 2 }, '图片分享必须提供imageUrl参数'],
  ]
  for (const [request, text] of refused) {
    await expect(shareToWechat(request)).rejects.toThrow(text)
    await awaitText(text)
  }
  const failures = [
    ['share:fail WeChat not installed', '微信未安装或版本过低'],
    ['network down', '网络异常，请检查网络设置'],
    ['no permission', '没有分享权限'],
    ['odd', '分享失败'],
  ]
  for (const [errMsg, text] of failures) {
    failWith(errMsg)
    await expect(shareToWechat(page)).rejects.toEqual({ errMsg })
    await awaitText(text)
  }
  // The fake still fails with 'odd' here. The first share has its own `onFail` and the second is
  // cancelled, so neither may show a toast, and 'before' must still be there.
  toast('before')
  const onFail = vi.fn()
  await expect(shareToWechat({ ...page, onFail })).rejects.toBeTruthy()
  failWith('share:fail cancel')
  await expect(shareToWechat(page)).rejects.toBeTruthy()
  expect(onFail).toHaveBeenCalledOnce()
  await awaitText('before')
})

test('if a mini-program or a chat can\'t open, the user gets a message with the reason', async () => {
  phoneWith({ installed: async () => false })
  await launchMiniProgram({ appId: 'wx0000sandbox01' })
  await awaitText('请安装微信')
  const chat = { corpId: 'ww1', url: 'https://work.weixin.qq.com/kfid/1' }
  // Each dialog is closed before the next step, so that the text found next belongs to a new one.
  const close = () => tap('确定', dialogs)
  await expect(openWecomService({ corpId: 'ww1' })).rejects.toThrow('暂无客服')
  await close()
  await expect(openWecomService({ ...chat, url: 'javascript:alert(1)' })).rejects.toThrow('客服链接无效')
  await close()
  await expect(openWecomService(chat)).rejects.toThrow('未安装微信')
  await awaitText('当前环境不支持微信操作，请确认手机已安装微信。')
  await close()
  phoneWith({ openCustomerServiceChat: () => Promise.reject({ errMsg: 'fail' }) })
  await expect(openWecomService(chat)).rejects.toEqual({ errMsg: 'fail' })
  await awaitText('未能打开客服，请检查是否已安装微信或参数配置有误。')
  await close()
  phoneWith({})
  await openWecomService(chat)
  await awaitText('即将跳转至微信客服')
})

const encode = (content: unknown) => Buffer.from(JSON.stringify(content)).toString('base64url')
/**
 * The version is a string, the kind has spaces and a capital, and `cid` is a number; reading must
 * give 2, 'fitness' and '12'.
 */
const fitness = encode({ v: '2', biz: ' Fitness ', cid: 12, vid: 'a b' })

// In the second case the scene is encoded twice and has padding, and `#top` must not become part
// of it. `scenery` mustn't pass for `scene`. The cut text decodes to an unclosed JSON string, null
// has no fields, and `constructor` is a name that plain objects inherit, not a kind of venue.
test.each([
  [{ scene: fitness }, 'OK'],
  [{ q: `https://w.cn/book?x=1&scene=${encodeURIComponent(encodeURIComponent(`${fitness}==`))}#top` }, 'OK'],
  [{ scene: ' ', q: 'https://w.cn/?scenery=1' }, 'EMPTY_SCENE'],
  [{ scene: `${encode('abc')}x`.slice(0, 5) }, 'PARSE_ERROR'],
  [{ scene: encode(null) }, 'INVALID_SCENE'],
  [{ scene: encode({ biz: 'constructor', cid: 1, vid: 1 }) }, 'INVALID_SCENE'],
  [{ scene: encode({ biz: 'catering', cid: 1 }) }, 'INVALID_SCENE'],
])('the venue code %o is %s', (code, result) => {
  const read = parseVenueScene(code)
  expect(read.code).toBe(result)
  if (read.ok) expect(read.data).toEqual({ v: 2, biz: 'fitness', cid: '12', vid: 'a b', t: '' })
})

test('a venue code leads to the booking of that venue for today', () => {
  // The Swedish locale writes a date as YYYY-MM-DD in local time, which is the form in the route.
  const today = new Date().toLocaleDateString('sv')
  const route = '/pagesProperty/venueRent/fitnessVenue/fitnessVenueApply'
  expect(buildVenueSceneRoute({ biz: 'Fitness', cid: '12', vid: 'a b' }))
    .toBe(`${route}?communityId=12&venueId=a%20b&date=${today}`)
  expect(buildVenueSceneRoute({ biz: 'fitness', cid: '12', vid: '7', t: 'x' })).toContain('?type=x&communityId=12')
  expect(buildVenueSceneRoute({ biz: 'toString', cid: '12', vid: '7' })).toBe('')
})

/*
 * Checks the encryption against a known result, then builds addresses of the mall and decrypts
 * their tokens again to see what is visible and what is hidden.
 */
import { expect, test, vi } from 'vitest'
import { settings } from '~/sandbox/settings'
import { readToken } from '~/sandbox/sites/webPage'
import { aesCbcEncrypt, buildMerchantMallUrl } from './thirdPartyAuth'

const page = { baseUrl: 'https://mall.cn', uid: '13800000001', merchantCode: 3 }

test('the app encrypts in the same way as OpenSSL, and refuses keys of a wrong length', () => {
  const [key, iv] = ['mall-key-of-thirty-two-letters-0', 'mall-iv-16-chars']
  expect(aesCbcEncrypt('陈建国 13800000002', key, iv)).toBe('NNHjQiNhbGDATYsqacuFui2/GWm3cDH5ePqjebra6sc=')
  // `aesCbcEncrypt` logs each failure before it throws, so the log is silenced here.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(() => aesCbcEncrypt('', 'short', iv)).toThrow('加密失败：密钥长度必须为32字节，当前为5字节')
  expect(() => aesCbcEncrypt('', key, '')).toThrow('加密失败：IV长度必须为16字节，当前为0字节')
})

test('an address of the mall shows the order\'s number and price, and hides all other data in its token', () => {
  const address = (more: object) => new URL(buildMerchantMallUrl({ ...page, ...more }))
  // The "&" must be escaped, and a price of 0 must stay in the address although it is falsy.
  const order = { baseUrl: 'https://mall.cn/pay?x=1', orderNo: 'A&1', payPrice: 0, detailId: 7, extras: { from: 'home' } }
  const { search, searchParams } = address(order)
  expect(search).toMatch(/^\?x=1&orderNo=A%261&payPrice=0&token=/)
  expect(readToken(searchParams.get('token')!, settings.VITE_MALL_KEY, settings.VITE_MALL_IV))
    .toMatchObject({ uid: page.uid, merchantCode: 3, appId: 'welmo', detailId: 7, from: 'home' })
  // An empty order number and a missing price leave no parameter behind.
  expect([...address({ orderNo: '' }).searchParams.keys()]).toEqual(['token'])
  // Each token holds a new nonce, so the same input gives two different addresses.
  expect(address({}).search).not.toBe(address({}).search)
})

// The first row lacks two values and expects the message about the user, so the table also fixes
// the order of the checks.
test.each([
  [{ uid: '', baseUrl: '' }, '用户未登录，无法获取用户标识'],
  [{ baseUrl: '', merchantCode: '' }, '商城平台URL未配置'],
  [{ merchantCode: '' }, '商户代码未配置，无法跳转多租户商城'],
])('with %o, no address of the mall can be built: %s', (missing, text) => {
  expect(() => buildMerchantMallUrl({ ...page, ...missing })).toThrow(text)
})

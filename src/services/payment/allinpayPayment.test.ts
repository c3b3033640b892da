/*
 * Checks what each payment app receives, which text the user reads after a refusal, and which ways
 * to pay are offered on a phone. Each case sets up its own phone: `onPhone` replaces the browser's
 * agent and the native plug-ins, then loads the payment modules anew. The fake plug-ins note what
 * they are given in `calls`, in the order of the calls, and answer as the case wants.
 */
import { expect, test, vi } from 'vitest'

async function onPhone(agent: string, answer: object = { success: true }, installed = true, refusal?: object) {
  const calls: unknown[] = []
  const cloudPay = (name: string) => ({
    pay: (params: object, answered: (answer: object) => void) => {
      calls.push([name, params])
      answered(answer)
    },
  })
  // Without the reset, the imports below could return modules that were loaded for the phone of an
  // earlier case.
  vi.resetModules()
  // Inherits from the real navigator and hides just its `userAgent`.
  vi.stubGlobal('navigator', Object.create(navigator, { userAgent: { value: agent } }))
  vi.stubGlobal('Capacitor', {
    Plugins: {
      'Wechat': {
        isInstalled: async () => ({ installed }),
        launchMiniProgram: async (target: object) => refusal ? Promise.reject(refusal) : calls.push(target),
      },
      'AppLauncher': {
        openUrl: async ({ url }: { url: string }) => {
          calls.push(url)
          return { completed: true }
        },
      },
      'AllinpayCloudPayPlugin': cloudPay('on iOS'),
      'AllinpayCloudPayPlugin-AllinpayCloudPayModule': cloudPay('elsewhere'),
    },
  })
  return { ...await import('./allinpayPayment'), ...await import('./paymentChannels'), calls }
}

/**
 * In the path for WeChat, 0 and false must stay, while '' and null are left out, and the values
 * aren't percent-encoded.
 */
const params = { reqsn: 'T1', body: '家庭保洁 & 开荒', fee: 0, fast: false, note: '', none: null, sign: 'a/b+c=' }

test('each payment app gets its parameters in exactly the form that it expects', async () => {
  const { calls, launchAllinpay } = await onPhone('Android')
  await launchAllinpay('wechat', JSON.stringify(params))
  await launchAllinpay('alipay', { a: 1 })
  await launchAllinpay('a new one of the service', { ...params, paytype: 'other' })
  // For Alipay, the JSON is encoded, put after `payinfo=` and encoded again: `{` becomes %7B and
  // then %257B. An unknown method goes to the cloud plug-in, with `paytype` overwritten.
  expect(calls).toEqual([
    { id: 'gh_sandboxpay', path: 'pages/orderDetail/orderDetail?reqsn=T1&body=家庭保洁 & 开荒&fee=0&fast=false&sign=a/b+c=', type: 0 },
    'alipays://platformapi/startapp?appId=2021000000000001&page=pages/orderDetail/orderDetail'
    + '&thirdPartSchema=wlmapp%3A%2F%2F&query=payinfo%3D%257B%2522a%2522%253A1%257D',
    ['elsewhere', { ...params, paytype: 'unionpay' }],
  ])
  await expect(launchAllinpay('wechat', 'https://pay.example.com')).rejects.toThrow('通联微信支付参数无效')
})

test('on iOS the plug-in has another name', async () => {
  const { calls, launchAllinpay } = await onPhone('iPhone')
  await launchAllinpay('unionpay', params)
  expect(calls).toEqual([['on iOS', { ...params, paytype: 'unionpay' }]])
})

// A bare 'cancel' counts as cancelled by the user, but '订单已取消' is shown as it is, and the English
// 'order cancelled' gives way to the general text.
test.each([
  ['wechat', { message: 'ERR_USER_CANCEL', code: '-2' }, '支付已取消'],
  ['wechat', { message: '支付失败 ERR_USER_CANCEL' }, '支付已取消'],
  ['wechat', { message: 'ERR_SENT_FAILED', code: '-3' }, '拉起微信支付失败'],
  ['wechat', { message: '微信版本过低' }, '微信版本过低'],
  ['unionpay', { data: { retErrmsg: '用户取消支付' } }, '支付已取消'],
  ['unionpay', { retErrmsg: 'cancel' }, '支付已取消'],
  ['unionpay', { retErrmsg: '订单已取消' }, '订单已取消'],
  ['unionpay', { retErrmsg: 'order cancelled' }, '支付失败，请重试'],
  ['unionpay', { retErrmsg: '余额不足' }, '余额不足'],
])('if %s answers %o, the user reads "%s"', async (method, refusal, text) => {
  // The refusal is passed twice, because WeChat's launch rejects with it, while the cloud plug-in
  // puts it in its answer.
  const { launchAllinpay, describeRefusal } = await onPhone('iPhone', { success: false, ...refusal }, true, refusal)
  expect(describeRefusal(await launchAllinpay(method, params).catch(error => error))).toBe(text)
})

test('without WeChat, the app offers the other ways to pay; inside a mini-program, it offers only WeChat', async () => {
  const methods = ['wechat', 'alipay', 'unionpay', 'balance'].map(type => ({ type }))
  const offered = async (agent: string) => (await onPhone(agent, {}, false)).payableHere(methods)
  expect(await offered('Android')).toEqual(methods.slice(1))
  expect(await offered('MicroMessenger miniProgram')).toEqual(methods.slice(0, 1))
})

test('if the app can\'t find out whether WeChat is installed, it still offers WeChat', async () => {
  const { payableHere } = await onPhone('Android')
  // Imported after `onPhone`, so this is the instance that the payment modules use; one imported
  // at the top of the file would be from before the reset.
  const { wechat } = await import('@/platform/wechat')
  wechat.replace({ installed: () => Promise.reject(new Error('not loaded')) } as unknown as Awaited<ReturnType<typeof wechat>>)
  expect(await payableHere([{ type: 'wechat' }])).toEqual([{ type: 'wechat' }])
})

/*
 * Runs the one-click sign-in from pre-login to toast against a fake carrier, while the sandbox
 * plays the cloud function. The tests share the carrier's mocks, the toast and the stored
 * `preLogin` flag, which decides whether a sign-in starts with a pre-login, so all of them are
 * reset before each test.
 */
import { waitFor } from '@testing-library/dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { carrierLogin, type CarrierFailure } from '@/platform/carrierLogin'
import { shownToast } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { sandbox } from '~/test/sandbox'
import { showOneClickLoginError, startOneClickLogin } from './verifyLogin'

const carrier = {
  preLogin: vi.fn(async () => {}),
  login: vi.fn(async () => ({ simCard: 'simulated', cid: 'of the carrier' }) as object),
  close: vi.fn(async () => {}),
}

beforeEach(() => {
  localStorage.clear()
  // This clears the recorded calls but keeps the default implementations of `carrier`.
  vi.clearAllMocks()
  carrierLogin.replace(carrier)
  shownToast.value = undefined
})

test('the user signs in with the number of the SIM card, and later sign-ins skip the pre-login unless it is forced', async () => {
  const log = vi.spyOn(console, 'info')
  const session = await startOneClickLogin({ cid: 'phone' })
  expect(sandbox.world.userOfToken(session.token)?.phonenumber).toBe('13800000001')
  expect(JSON.stringify(log.mock.calls)).not.toContain(session.token)
  await startOneClickLogin()
  // Storage starts empty, so the first sign-in does the pre-login and sets the flag, and the
  // second finds the flag. `close` runs after each of the three attempts.
  expect(carrier.preLogin).toHaveBeenCalledOnce()
  await startOneClickLogin({ forcePreLogin: true })
  expect(carrier.preLogin).toHaveBeenCalledTimes(2)
  expect(carrier.close).toHaveBeenCalledTimes(3)
})

// The codes come as `code` or `errCode`, as number or text. A known code's own text wins over
// `msg`, so 'x' never shows; for the unknown code 7, the empty `msg` gives way to `errMsg`.
test.each<[name: string, failure: CarrierFailure, text: string | undefined, stillReady: boolean]>([
  ['an outdated authorisation', { errCode: 30007 }, '登录授权已失效，请重试', false],
  ['a failure without mobile data', { code: '30005', msg: 'x' }, '预登录失败，请确认已插入 SIM 卡并开启移动数据', false],
  ['the choice of another way to sign in', { code: 30002 }, undefined, true],
  ['an unknown failure with a text', { code: 7, msg: '', errMsg: '未知错误' }, '未知错误', true],
  ['an unknown failure without a text', { code: 7 }, '一键登录失败，请重试或使用其他方式登录', true],
])('after %s, the user sees the right message or none', async (_name, failure, text, stillReady) => {
  // With the flag set, the attempt skips the pre-login and fails in `login`.
  setStorage('preLogin', true)
  carrier.login.mockRejectedValueOnce(failure)
  await startOneClickLogin().catch(showOneClickLoginError)
  expect(shownToast.value?.text).toBe(text)
  // `false` in the table turns into what a removed key reads as.
  expect(getStorage('preLogin')).toBe(stillReady || '')
  expect(carrier.close).toHaveBeenCalled()
})

test('the app reads both forms of the cloud function\'s answer, and shows a message if the sign-in fails', async () => {
  const session = '{"code":"200","data":{"token":"t"}}'
  // Each sign-in takes the next answer. The last three are a refusal, a text that isn't JSON and a
  // broken connection.
  const answers = [session, `{"result":${session}}`, '{"code":1000}', '<html>502</html>', undefined]
  sandbox.site('/cloud/one-click-login', (_request, response) => {
    const answer = answers.shift()
    if (answer === undefined) response.destroy()
    else response.end(answer)
  })
  for (let login = 0; login < 2; login++) expect(await startOneClickLogin()).toEqual({ token: 't' })
  for (const text of ['应用尚未开通一键登录服务', '一键登录失败，请重试', '一键登录失败，请重试或者尝试其他方式登录。']) {
    await startOneClickLogin().catch(showOneClickLoginError)
    expect(shownToast.value?.text).toBe(text)
  }
})

test('if the user leaves the page during the pre-login, the carrier\'s page doesn\'t open', async () => {
  const leaving = new AbortController()
  let ready = () => {}
  carrier.preLogin.mockReturnValueOnce(new Promise(resolve => (ready = resolve)))
  const attempt = startOneClickLogin({ signal: leaving.signal })
  // The attempt first awaits the carrier, so `preLogin` isn't called at once. The abort must come
  // while it is pending, before `ready` lets the attempt go on to its check of the signal.
  await waitFor(() => expect(carrier.preLogin).toHaveBeenCalled())
  leaving.abort()
  ready()
  await expect(attempt).rejects.toMatchObject({ code: 30003 })
  expect(carrier.login).not.toHaveBeenCalled()
})

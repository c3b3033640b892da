/** Signs the user in with the number of the SIM card. The user agrees on a page of the carrier. */
import { isCancelledCall } from '@/api/failures'
import { asLatestSignIn } from '@/api/token'
import { envConfig } from '@/envConfig'
import { carrierCodes, carrierLogin, type AuthorisationPage, type CarrierFailure } from '@/platform/carrierLogin'
import { toast } from '@/platform/dialogs'
import { http } from '@/platform/http'
import { getStorage, removeStorage, setStorage } from '@/platform/storage'

const readyKey = 'preLogin'

/** These codes mean that the user has closed the carrier's page or chosen another way to sign in, so no error is shown. */
const silentCodes = [carrierCodes.otherWay, carrierCodes.pageClosed, 30008]
/** After these codes, the next sign-in needs a new pre-login. */
const outdatedCodes = [carrierCodes.notReady, carrierCodes.outdated]

const texts: Record<number, string> = {
  [carrierCodes.noMobileData]: '当前网络环境不适合一键登录，请开启移动数据后重试',
  [carrierCodes.notReady]: '预登录失败，请确认已插入 SIM 卡并开启移动数据',
  [carrierCodes.failed]: '一键登录失败，请重试或使用其他方式登录',
  [carrierCodes.outdated]: '登录授权已失效，请重试',
  20202: '请开启 SIM 卡移动数据后重试',
  5000: '取号失败，请检查 SIM 卡是否正常',
  40101: '移动网络鉴权失败，请关闭飞行模式后重试',
  40201: '联通网络鉴权失败，请关闭飞行模式后重试',
  40301: '电信网络鉴权失败，请关闭飞行模式后重试',
  40001: '请先勾选并同意隐私协议',
  1000: '应用尚未开通一键登录服务',
  1002: '一键登录服务余额不足，请联系管理员',
}

const page: AuthorisationPage = {
  fullScreen: true,
  checkbox: { ticked: false, size: 22 },
  agreements: [{ title: '隐私协议', url: envConfig.PRIVACY_POLICY_URL }],
}

const pageClosed: CarrierFailure = { code: carrierCodes.pageClosed, msg: '授权页已关闭' }
const codeOf = ({ code, errCode }: CarrierFailure) => Number(code ?? errCode)

const clearPreLoginFlag = () => removeStorage(readyKey)

const oneClickLoginMessage = (failure: CarrierFailure) =>
  texts[codeOf(failure)] ?? (failure.msg || failure.errMsg || failure.message || texts[carrierCodes.failed])

export function showOneClickLoginError(failure: CarrierFailure) {
  if (!silentCodes.includes(codeOf(failure)) && !isCancelledCall(failure)) toast({ text: oneClickLoginMessage(failure), duration: 2500 })
}

interface Session {
  token: string
}

const noResult = { msg: '一键登录失败，请重试' }

/** Some cloud providers put the answer into a field `result`. */
function readResult(text: string): CarrierFailure & { data?: Session } {
  try {
    const answer = JSON.parse(text)
    return answer?.result ?? answer ?? noResult
  } catch {
    return noResult
  }
}

const askForSession = asLatestSignIn(async (data: object) => {
  const headers = { 'content-type': 'application/json' }
  const reply = await http({ url: envConfig.ONE_CLICK_LOGIN_URL, method: 'POST', headers, data }).reply
    .catch(({ code }: CarrierFailure) => Promise.reject({ code, msg: '一键登录失败，请重试或者尝试其他方式登录。' }))
  const result = readResult(reply.text)
  // The data isn't logged, since it contains the session's token.
  console.info('云函数应答', result.code, result.msg)
  if (Number(result.code) !== 200) throw result
  if (!result.data?.token) throw noResult
  return result.data
})

export class VerifyLogin {
  private carrier = carrierLogin()

  async preLogin() {
    try {
      const answer = await (await this.carrier).preLogin()
      setStorage(readyKey, true)
      return answer
    } catch (error) {
      clearPreLoginFlag()
      throw error
    }
  }

  async login(extra: object = {}) {
    const authorisation = await (await this.carrier).login(page).catch((error: CarrierFailure) => {
      if (outdatedCodes.includes(codeOf(error))) clearPreLoginFlag()
      throw error
    })
    return askForSession({ ...extra, ...authorisation })
  }

  async close() {
    await (await this.carrier).close()
  }
}

interface OneClickOptions {
  forcePreLogin?: boolean
  signal?: AbortSignal
  /** All other values are sent to the cloud function. */
  [extra: string]: unknown
}

export const mayOfferOneClick = async () => !(await carrierLogin()).needsTap

/** The caller must start the returned session, and show errors with `showOneClickLoginError`. */
export async function startOneClickLogin({ forcePreLogin = false, signal, ...extra }: OneClickOptions = {}) {
  const attempt = new VerifyLogin()
  const close = () => void attempt.close().catch(error => console.warn('授权页关闭失败', codeOf(error)))
  signal?.addEventListener('abort', close)
  try {
    if (forcePreLogin || getStorage(readyKey) !== true) await attempt.preLogin()
    if (signal?.aborted) throw pageClosed
    return await attempt.login(extra)
  } finally {
    close()
  }
}

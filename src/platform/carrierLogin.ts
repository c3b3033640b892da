/** The mobile network knows the phone's number, and gives it to the app once the user has agreed on its page. */
import type { CarrierPlugin } from './contract'
import { canSimulate, defineService, nativePlugin } from './service'

export type { AuthorisationPage } from './contract'

/** Each of its methods rejects with a `CarrierFailure`. */
interface CarrierLogin extends CarrierPlugin {
  /** The page opens only when the user asks for it. */
  onRequestOnly?: boolean
}

export interface CarrierFailure {
  code?: number | string
  errCode?: number | string
  msg?: string
  errMsg?: string
  message?: string
}

const plugin = nativePlugin('CarrierLogin')
/** A browser can't ask the mobile network. */
export const hasCarrierLogin = canSimulate || Boolean(plugin)

const fail = () => Promise.reject({ msg: '当前设备不支持一键登录' } satisfies CarrierFailure)
const missing: CarrierLogin = { preLogin: fail, login: fail, close: async () => {} }

export const carrierLogin = defineService<CarrierLogin>(() => {
  if (plugin) return { preLogin: () => plugin.preLogin(), login: page => plugin.login(page), close: () => plugin.close() }
  return canSimulate ? import('./simulated/carrierLogin') : missing
})

/** Signs in without a password: the mobile carrier tells the server the phone number of the SIM card. */
import type { CarrierPlugin } from './contract'
import { awaitScreen } from './lifecycle'
import { canSimulate, defineService, nativePlugin } from './service'
import { wait } from './timers'

export type { AuthorisationPage } from './contract'

/** If a method fails, it rejects with a `CarrierFailure`. */
interface CarrierLogin extends CarrierPlugin {
  /** The carrier's page opens only after a tap, never by itself. */
  needsTap?: boolean
}

/** The carriers' codes for some failures. */
export const carrierCodes = { noMobileData: 30001, otherWay: 30002, pageClosed: 30003, notReady: 30005, failed: 30006, outdated: 30007 }

export interface CarrierFailure {
  code?: number | string
  errCode?: number | string
  msg?: string
  errMsg?: string
  message?: string
}

const refuse = (failure: CarrierFailure) => Promise.reject(failure)

const onPhone = (plugin: CarrierPlugin): CarrierLogin => ({
  preLogin: () => Promise.race([plugin.preLogin(), wait(10000).then(() => refuse({ code: carrierCodes.notReady }))]),
  login: page => awaitScreen(plugin.login(page), { code: carrierCodes.failed } satisfies CarrierFailure),
  close: () => plugin.close(),
})

const plugin = nativePlugin('CarrierLogin')
export const hasCarrierLogin = canSimulate || Boolean(plugin)

const fail = () => refuse({ msg: '当前设备不支持一键登录' })
const missing: CarrierLogin = { preLogin: fail, login: fail, close: async () => {} }

export const carrierLogin = defineService<CarrierLogin>(() => {
  if (plugin) return onPhone(plugin)
  return canSimulate ? import('./simulated/carrierLogin') : missing
})

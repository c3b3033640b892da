import { canSimulate, defineService, nativePlugin } from './service'
import { os } from './system'

type Params = Record<string, unknown>
export interface CloudPayAnswer {
  success?: boolean
  retErrmsg?: string
  [field: string]: unknown
}

/** The provider's plug-in for UnionPay's cloud pay. */
interface CloudPay {
  /** The answer only says whether the payment was begun. */
  pay: (params: Params) => Promise<CloudPayAnswer | undefined>
}

/** It goes by another name on each system. */
const pluginName = os === 'ios' ? 'AllinpayCloudPayPlugin' : 'AllinpayCloudPayPlugin-AllinpayCloudPayModule'

const plugin = nativePlugin<{ pay: (params: Params, answer: (answer?: CloudPayAnswer) => void) => void }>(pluginName)
export const hasCloudPay = canSimulate || Boolean(plugin)

const missing: CloudPay = {
  pay: () => Promise.reject(new Error('通联云闪付插件未加载，请确认当前平台插件配置并重新构建App')),
}

export const cloudPay = defineService<CloudPay>(() => {
  if (plugin) return { pay: params => new Promise(resolve => plugin.pay(params, resolve)) }
  return canSimulate ? import('./simulated/cloudPay') : missing
})

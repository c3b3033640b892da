import type { CloudPayAnswer } from './contract'
import { canSimulate, defineService, nativePlugin } from './service'
import { os } from './system'

export type { CloudPayAnswer } from './contract'

/** UnionPay's cloud pay (云闪付). */
interface CloudPay {
  /** A successful answer doesn't prove that the user has paid. */
  pay: (params: Record<string, unknown>) => Promise<CloudPayAnswer | null | undefined>
}

const pluginName = os === 'ios' ? 'AllinpayCloudPayPlugin' : 'AllinpayCloudPayPlugin-AllinpayCloudPayModule'

const plugin = nativePlugin(pluginName)
export const hasCloudPay = canSimulate || Boolean(plugin)

const missing: CloudPay = {
  pay: () => Promise.reject(new Error('通联云闪付插件未加载，请确认当前平台插件配置并重新构建App')),
}

export const cloudPay = defineService<CloudPay>(() => {
  if (plugin) {
    return {
      pay: params => new Promise((resolve, reject) => {
        const answer = plugin.pay(params, (answer, refusal) => refusal ? reject(refusal) : resolve(answer))
        // The plug-in may return a promise instead of calling the callback.
        if (answer instanceof Promise) answer.then(resolve, reject)
      }),
    }
  }
  return canSimulate ? import('./simulated/cloudPay') : missing
})

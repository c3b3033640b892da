import { awaitScreen } from './lifecycle'
import { canSimulate, defineService, nativePlugin } from './service'
import { os } from './system'

interface AppleAccount {
  /** Returns the account's open id, and rejects if the user declines. */
  signIn: () => Promise<string>
}

/** Signing in with Apple doesn't work in an iPhone's browser. */
export const hasApple = os === 'ios' && (canSimulate || Boolean(nativePlugin('AppleAccount')))

const missing: AppleAccount = { signIn: () => Promise.reject(new Error('未发现苹果登录服务')) }

export const apple = defineService<AppleAccount>(() => {
  const plugin = nativePlugin('AppleAccount')
  if (!plugin) return canSimulate ? import('./simulated/apple') : missing
  async function signIn() {
    await plugin!.signOut() // Otherwise the phone might not ask the user again.
    return (await plugin!.signIn()).openId
  }
  return { signIn: () => awaitScreen(signIn(), new Error('no answer from Apple')) }
})

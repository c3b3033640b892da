/*
 * Asks in a dialog, then returns a fixed account or throws if the user declines.
 */
import { onAnyPage } from '../dialogs'

export async function signIn() {
  const { confirm } = await onAnyPage.modal({
    title: '通过 Apple 登录', text: '模拟：用您的 Apple 账户登录 Welmo', confirmText: '继续',
  })
  if (!confirm) throw new Error('用户取消了 Apple 登录')
  return 'simulated-apple-account'
}

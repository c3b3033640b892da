/** Older pages of the mall send messages in an old form. */
import type { BridgeInvoke, Outcome } from './protocol'

type Fields = Record<string, unknown>
type Run = (invoke: BridgeInvoke) => Promise<Outcome>

const textOf = (outcome: Outcome, otherwise: string) => outcome.ok ? '' : outcome.error.msg || otherwise

/**
 * Each key is an old action name. Its function turns the old message into a new call through
 * `run`, and the outcome into the reply that old pages expect; `undefined` means that the page
 * gets no reply.
 */
const actions: Record<string, (message: Fields, params: Fields, run: Run) => Promise<object | undefined>> = {
  async isWebview(_message, _params, run) {
    await run({ method: 'bridge.handshake' })
    return { action: 'isWebviewResult', success: true, from: 'reply' }
  },

  async 'mall.scanCode'(message, params, run) {
    // `params` wins over a field of the same name in the message itself, whereas `requestId` below
    // is taken from the message first.
    const fields = { ...message, ...params }
    const requestId = message.requestId || params.requestId || ''
    const { onlyFromCamera, scanType = ['qrCode', 'barCode'] } = fields
    // Only an explicit `false` lifts the limit to the camera; a missing value counts as `true`.
    const outcome = await run({ method: 'media.scanCode', params: { requestId, onlyFromCamera: onlyFromCamera !== false, scanType } })
    const common = { action: 'mall.scanCodeResult', requestId }
    if (!outcome.ok) return { ...common, success: false, errMsg: textOf(outcome, '扫码失败') }
    return { ...common, success: true, result: (outcome.data as Fields).result ?? '' }
  },

  async saveImage(message, params, run) {
    // The first filled field wins, `params` before the message and `imagePath` before `image`. An
    // empty string is passed over, which `??` wouldn't do.
    const image = [params.imagePath, params.image, message.imagePath, message.image].find(Boolean)
    const outcome = await run({ method: 'media.saveImage', params: { image } })
    if (outcome.ok) return { action: 'saveImageResult', success: true }
    return { action: 'saveImageResult', success: false, errMsg: textOf(outcome, '保存失败') }
  },

  async openNativePage(message, params, run) {
    const outcome = await run({ method: 'route.openNative', params: { page: params.page || message.page } })
    // The page gets no reply to this action, so the log is the only place where the failure shows.
    if (!outcome.ok) console.warn('[webviewBridge] openNativePage 打开失败', outcome.error.msg)
    return undefined
  },

  async nativePay() {
    console.warn('[webviewBridge][DEPRECATED] 旧 nativePay 已下线，请使用 CvBridge.invoke(\'pay.native\', …)')
    return undefined
  },
}

const nameOf = ({ action, type }: Fields) => String(action || type || '')

/**
 * `Object.hasOwn` keeps out inherited names such as 'toString', which `in` would accept and
 * `runLegacyAction` would then call as an action.
 */
export const isLegacyAction = (message: Fields) => Object.hasOwn(actions, nameOf(message))

export function runLegacyAction(message: Fields, run: Run) {
  const name = nameOf(message)
  if (name !== 'nativePay') console.warn(`[webviewBridge][DEPRECATED] Legacy action「${name}」仍可用，请尽快迁移至 CvBridge.invoke`)
  // `Object` turns missing params into an empty object, so the actions can read fields without a
  // check.
  return actions[name](message, Object(message.params), run)
}

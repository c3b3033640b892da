import { pageDialogs } from './dialogs'
import { canSimulate } from './service'
import { host } from './system'

interface Question {
  text: string
  confirmText?: string
  isDue?: () => boolean
}

/** Returns true if the user taps the button. Right after that, the browser opens other pages and apps. */
export async function askForTap({ text, confirmText = '打开', isDue }: Question) {
  const { confirm } = await pageDialogs().modal({ text, confirmText }, isDue)
  return confirm
}

/**
 * Chrome opens other apps only within five seconds after a tap. If the last tap is older, this function asks for another one, and returns
 * false if the user declines. Older browsers don't say how old the tap is, and the native shell doesn't need one.
 */
export async function mayOpenApp(question: Question) {
  const isTapOld = !canSimulate && host !== 'app' && navigator.userActivation?.isActive === false
  return !isTapOld || askForTap(question)
}

import { toast } from './dialogs'
import { canSimulate, defineService } from './service'
import { os } from './system'

export interface Phone {
  /** Opens the phone's dialler with the number; the user calls, or doesn't. */
  dial: (number: string) => Promise<unknown>
}

const dialler: Phone = {
  async dial(number) {
    location.href = `tel:${number.replaceAll('#', '%23')}`
  },
}

export const phone = defineService<Phone>(() => os === 'web' && canSimulate ? import('./simulated/phone') : dialler)

/** "139****0031" says whose it is, and calls nobody. */
export const isHidden = (number: unknown) => String(number).includes('**')

/**
 * What neighbours and outside pages give as a number may be a code for the network instead: "*21*…#" would pass the user's
 * calls on to somebody else.
 */
export async function dial(text?: string) {
  if (isHidden(text)) return toast('号码不完整，无法拨打')
  const number = String(text ?? '').replace(/[^\d+*#,-]/g, '')
  return /^\+?\d/.test(number) ? (await phone()).dial(number) : toast('电话号码有误')
}

import { canSimulate, defineService } from './service'
import { os } from './system'

export interface Phone {
  /** Opens the phone's dialler with the number; the user calls, or doesn't. */
  dial: (number: string) => Promise<unknown>
}

const dialler: Phone = {
  async dial(number) {
    location.href = `tel:${number.replace(/[^\d+*#,-]/g, '').replaceAll('#', '%23')}`
  },
}

export const phone = defineService<Phone>(() => os === 'web' && canSimulate ? import('./simulated/phone') : dialler)

export const dial = async (number: string) => (await phone()).dial(number)

import { back, topPage, usePage } from '@/platform/pages'
import { wait } from './wait'

/** Goes back once the user has read why, unless they have moved on by themselves. */
export function useLeave() {
  const { id } = usePage()
  return async (ms: number) => {
    await wait(ms)
    if (topPage()?.id === id) await back()
  }
}

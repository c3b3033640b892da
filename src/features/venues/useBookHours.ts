import { forThisUser, isCalledOff, isUnanswered, untilKnown } from '@/api/request'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { wait } from '@/platform/timers'

const tries = 3

/**
 * Books hours that nobody else can have meanwhile. The service knows the same booking again, so it is sent until somebody
 * answers; `refused` runs only when the hours weren't given.
 */
export function useBookHours() {
  const page = usePage()
  return async (send: () => Promise<unknown>, refused: (refusal: unknown) => unknown) => {
    page.isUnsure = true
    const sendNow = forThisUser(send)
    for (let left = tries; left; left--) {
      try {
        await untilKnown(sendNow)
        page.isUnsure = false
        return true
      } catch (error) {
        if (isCalledOff(error)) return
        if (!isUnanswered(error)) {
          page.isUnsure = false
          return void refused(error)
        }
        if (left > 1) await wait(1000)
      }
    }
    toast('暂未查到预约结果，请再提交一次，不会重复预约')
  }
}

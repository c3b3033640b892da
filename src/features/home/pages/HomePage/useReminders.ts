/*
 * Builds two functions that decide whether to open a reminder, for the daily check-in and for the
 * payment password. Both stay silent for guests, and both use phone storage to avoid repeating
 * themselves: the first by date, the second by user.
 */
import { getPayPasswordStatus } from '@/api/wallet'
import { listSignInActivity, listSignInRecords } from '@/features/points/api/signIn'
import dayjs from '@/platform/dayjs'
import { queueModal, homePath } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { isSignedIn } from '@/store/isSignedIn'
import { userKey } from '@/store/userKey'

export function useCheckInReminder(open: (activityId: string) => void) {
  return async () => {
    const { communityId } = store
    const today = dayjs().format('YYYY-MM-DD')
    const key = userKey('signInDate')
    if (!isSignedIn() || !communityId || getStorage(key) === today) return
    try {
      const [activity] = (await listSignInActivity({ communityId })).rows ?? []
      if (!activity) return
      // The month is the first seven characters of the date: '2024-05-17' gives '2024-05'.
      const records = (await listSignInRecords({ communityId, yearMonth: today.slice(0, 7) })).rows ?? []
      // The date is stored once both requests have succeeded, even if the user has already checked
      // in, so later refreshes that day skip the requests.
      setStorage(key, today)
      if (!records.some(({ signDate }) => signDate === today)) open(activity.id)
    } catch {
      // `request` has shown the failure. The next refresh tries again.
    }
  }
}

export function usePaymentPasswordReminder(open: () => void) {
  let checking = false

  return async () => {
    const { userId } = store.userInfo
    const key = `paymentPasswordReminderShown:${userId}`
    // `checking` keeps a second refresh from queueing the same reminder while the first is still
    // waiting.
    if (!isSignedIn() || !userId || checking || getStorage(key)) return
    checking = true
    try {
      await queueModal(async () => {
        // An unknown status opens nothing and stores nothing, so a later refresh asks again.
        if ((await getPayPasswordStatus())?.configured !== false) return
        setStorage(key, true)
        open()
      }, homePath)
    } catch (error) {
      console.warn('查询支付密码状态失败', (error as { code?: unknown }).code)
    }
    checking = false
  }
}

/*
 * Sets up the daily check-in for `useSend`: how to find the activity, how to send it, and how to
 * learn from today's record whether it counted if the answer got lost.
 */
import { useSend } from '@/composables/useSend'
import dayjs from '@/platform/dayjs'
import { setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { listSignInRecords, submitSignIn } from './api/signIn'
import { pointsCommunity } from './community'

const today = () => dayjs().format('YYYY-MM-DD')

async function isCheckedInToday() {
  // The server is asked for a whole month: "2024-05-17" is cut to "2024-05".
  const { rows } = await listSignInRecords({ communityId: pointsCommunity.value, yearMonth: today().slice(0, 7) })
  return rows.some(({ signDate }) => signDate === today())
}

interface CheckIn {
  activityId: string
}

export const useCheckIn = (
  findActivity: () => CheckIn | void | Promise<CheckIn | void>, showResult: (checkIn: CheckIn) => Promise<unknown>,
) => useSend({
  getEntries: findActivity,
  send: submitSignIn,
  ifAnswerLost: isCheckedInToday,
  loading: '签到中...',
  async onSaved(checkIn) {
    // Stored before the result shows, so the date stays even if `showResult` fails.
    setStorage(userKey('signInDate'), today())
    await showResult(checkIn)
  },
})

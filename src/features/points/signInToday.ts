import dayjs from '@/platform/dayjs'
import { showLoading } from '@/platform/dialogs'
import { setStorage } from '@/platform/storage'
import { sendChange } from '@/services/sendChange'
import { ownKey } from '@/store/ownKey'
import { listSignInRecords, submitSignIn } from './api/signIn'
import { pointsCommunity } from './community'

const today = () => dayjs().format('YYYY-MM-DD')

async function isDone() {
  const { rows } = await listSignInRecords({ communityId: pointsCommunity.value, yearMonth: today().slice(0, 7) })
  return rows.some(({ signDate }) => signDate === today())
}

/** The day counts also when only the answer was lost, and the home reminds nobody of it any more. */
export async function signInToday(activityId: string) {
  const hideLoading = showLoading('签到中...')
  await sendChange(() => submitSignIn({ activityId }), isDone).finally(hideLoading)
  setStorage(ownKey('signInDate'), today())
}

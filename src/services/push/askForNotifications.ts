/*
 * Asks the user for permission to show notifications, at most once as long as the stored mark
 * remains. Staff are asked on the home page as soon as their menus contain one of the work pages.
 */
import { watch } from 'vue'
import { queueModal, homePath, parseAddress, topPage } from '@/platform/pages'
import { hasPush } from '@/platform/push'
import { getStorage, setStorage } from '@/platform/storage'
import { store } from '@/store'
import { staffEntries } from '../session/pageAccessRules'
import { pushService } from './pushService'

const askedKey = 'notifications_asked'

export async function askForNotifications(text = '服务人员接单、账单到期或访客到访时，第一时间告诉您', page = topPage()?.path) {
  // The checks run when the question's turn comes, not when it is queued. A second request waiting
  // behind the first therefore finds the mark and stays silent.
  const answer = await queueModal(async (modal) => {
    if (!hasPush || getStorage(askedKey)) return
    setStorage(askedKey, true)
    if (await pushService.checkPermission()) return
    return modal({ title: '开启消息通知', text, cancelText: '暂不', confirmText: '开启' })
  }, page)
  if (answer?.confirm && await pushService.requestPermission() === 'never') await pushService.openNotificationSettings()
}

const workEntries = [
  ...Object.values(staffEntries),
  '/pagesOrder/housekeeping-service/order',
  '/pagesCharge/servicePoint/cateringScan',
  '/pagespropertyServices/repairRequest/repairRecordProperty',
  '/pagespropertyServices/visitorRegister/review/review',
]

export const askStaffForNotifications = () => watch(() => store.myMenuList, (menus) => {
  // The parsed path has no leading slash and no query, so the slash is added back before the
  // comparison.
  const isStaff = menus.some(({ menuRoute }) => workEntries.includes(`/${parseAddress(menuRoute ?? '').path}`))
  if (isStaff) void askForNotifications('有新订单、新申请或收款到账时，第一时间告诉您', homePath)
}, { immediate: true })

import { askInTurn, modal } from '@/platform/dialogs'
import { getStorage, setStorage } from '@/platform/storage'
import { pushService } from './pushService'

const askedKey = 'notifications_asked'

/** Asks once, when there is something to be told of, and says why before the phone's own question. A refusal holds. */
export async function askForNotifications() {
  if (getStorage(askedKey) || await pushService.checkPermission()) return
  setStorage(askedKey, true)
  const { confirm } = await askInTurn(() => modal({
    title: '开启消息通知', text: '服务人员接单、账单到期或访客到访时，第一时间告诉您', cancelText: '暂不', confirmText: '开启',
  }))
  if (confirm) await pushService.requestPermission()
}

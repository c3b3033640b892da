/**
 * Notes about forms that wait for their pictures. If the phone ends the app meanwhile, the next start tells the user that nothing was sent.
 */
import { isTaskRunning, runNamedTask } from '@/platform/browserTabs'
import dayjs from '@/platform/dayjs'
import { now } from '@/platform/now'
import { queueModal, topPage } from '@/platform/pages'
import { getStorage, setStorage } from '@/platform/storage'
import { userKey } from '@/store/userKey'
import { randomUuid } from '@/utils/randomUuid'
import { asRecord } from '@/utils/shapes'

interface WaitingForm {
  title: string
  /** When the user sent the form. */
  time: number
}

const currentKey = () => userKey('waitingForms')
const readForms = (key: string) => asRecord<Record<string, WaitingForm | undefined>>(getStorage(key))
const store = (key: string, id: string, form?: WaitingForm) => setStorage(key, { ...readForms(key), [id]: form })

/** Call the returned function when the form no longer waits. */
export function noteWaitingForm(title: string) {
  const [key, id] = [currentKey(), randomUuid()]
  store(key, id, { title, time: now() })
  // By this task, other browser tabs know that the form is still waiting.
  let endTask = () => {}
  const waiting = new Promise<void>(resolve => (endTask = resolve))
  void runNamedTask(id, () => waiting)
  return () => {
    endTask()
    store(key, id)
  }
}

/** Call this when the user sends a form again. The message about the earlier try could make them send it once more. */
export async function forgetUnsentForm(title: string) {
  const key = currentKey()
  for (const [id, form] of Object.entries(readForms(key))) {
    if (form?.title === title && !await isTaskRunning(id)) store(key, id)
  }
}

export async function tellUnsentForms() {
  const key = currentKey()
  for (const [id, form] of Object.entries(readForms(key))) {
    if (!form || await isTaskRunning(id)) continue
    const text = `${dayjs(form.time).format('M月D日 HH:mm')} 提交后图片还没传完，应用就关闭了，所以内容未提交。请核对内容和图片后重新提交。`
    const message = { title: `${form.title}未提交`, text, showCancel: false, confirmText: '知道了' }
    const answer = await queueModal(async modal => readForms(key)[id] && modal(message), topPage())
    // The user may have pressed "back" just as the message opened.
    if (answer && !answer.isDismissed) store(key, id)
  }
}

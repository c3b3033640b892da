import { isRecordGone, type ApiError } from '@/api/request'
import { modal, showLoading, toast, type ModalOptions, type ToastOptions } from '@/platform/dialogs'
import { sendUntilAnswered } from '@/services/sendChange'
import { runOnce } from './runOnce'

/**
 * Deletes or withdraws one of the user's records, after the user has confirmed it. Then `catchUp` loads the list again. Until the list has
 * loaded, the user can't remove the same record again. If the answer gets lost, the app sends the call again. The service may refuse this
 * second call, because the first one has already removed the record: `isDone` returns whether that is the reason.
 */
export function removal(
  question: string | ModalOptions, remove: (id: string) => Promise<unknown>, catchUp: () => unknown,
  done: string | ToastOptions = { text: '删除成功', icon: 'success' }, isDone: (refusal: ApiError, id: string) => unknown = isRecordGone,
) {
  const removed = new Set<string>()
  return runOnce(async ({ id = '' }: { id?: string }) => {
    if (removed.has(id)) return toast('列表正在更新，请稍候')
    const { confirm } = await modal({ title: '提示', ...typeof question === 'string' ? { text: question } : question })
    if (!confirm) return
    const hideLoading = showLoading('提交中')
    await sendUntilAnswered(() => remove(id), refusal => isDone(refusal, id)).finally(hideLoading)
    toast(done)
    removed.add(id)
    void Promise.allSettled([catchUp()]).then(() => removed.delete(id))
  })
}

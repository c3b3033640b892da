import { modal, showLoading, toast, type ModalOptions, type ToastOptions } from '@/platform/dialogs'
import { runOnce } from './runOnce'

/**
 * Deletes one of the user's records, or takes it back, when they confirm it. They wait for the answer, not for their list: that
 * catches up by itself, and until it has, this one can't be taken back again.
 */
export function removal(
  question: string | ModalOptions, remove: (id: string) => Promise<unknown>, catchUp: () => unknown,
  done: string | ToastOptions = { text: '删除成功', icon: 'success' },
) {
  const removed = new Set<string>()
  return runOnce(async ({ id = '' }: { id?: string }) => {
    if (removed.has(id)) return toast('列表正在更新，请稍候')
    const { confirm } = await modal({ title: '提示', ...typeof question === 'string' ? { text: question } : question })
    if (!confirm) return
    const hideLoading = showLoading('提交中')
    await remove(id).finally(hideLoading)
    toast(done)
    removed.add(id)
    void Promise.allSettled([catchUp()]).then(() => removed.delete(id))
  })
}

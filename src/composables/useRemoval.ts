import { isRecordGone, type ApiError } from '@/api/request'
import { toast, type ModalOptions, type ToastOptions } from '@/platform/dialogs'
import { useSend } from './useSend'

/**
 * Returns a function that deletes or withdraws one of the user's records, after the user has confirmed it. Then `reload` loads the list
 * again. Until the list has loaded, the user can't remove the same record again.
 */
export function useRemoval(
  question: string | ModalOptions, remove: (id: string) => Promise<unknown>, reload: () => unknown,
  successToast: string | ToastOptions = { text: '删除成功', icon: 'success' },
  /**
   * If the answer gets lost, the app sends the call again. The server may refuse this second call because the first one has removed the
   * record. Then this returns true.
   */
  isAlreadyDone: (refusal: ApiError, id: string) => unknown = isRecordGone,
) {
  const removed = new Set<string>()
  return useSend({
    getEntries({ id = '' }: { id?: string }) {
      if (!removed.has(id)) return { id }
      toast('列表正在更新，请稍候')
    },
    question: () => question,
    send: ({ id }) => remove(id),
    ifAnswerLost: 'sendAgain',
    isAlreadyDone: (refusal, { id }) => isAlreadyDone(refusal, id),
    loading: '提交中',
    successToast,
    onSaved({ id }) {
      removed.add(id)
      void Promise.allSettled([reload()]).then(() => removed.delete(id))
    },
  })
}

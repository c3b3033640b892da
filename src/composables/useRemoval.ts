import { isRecordGone, type ApiError } from '@/api/failures'
import { toast, type ModalOptions, type ToastOptions } from '@/platform/dialogs'
import { useSend } from './useSend'

interface Removal {
  question: string | ModalOptions
  remove: (id: string) => Promise<unknown>
  reload: () => unknown
  successToast?: string | ToastOptions
  /** Returns true if the server refuses a repeated call because the first call has removed the record. */
  isAlreadyDone?: (refusal: ApiError, id: string) => unknown
  check?: (id: string) => Promise<unknown>
}

/** Returns a function that asks the user, then deletes or withdraws a record. */
export function useRemoval({
  question, remove, reload, successToast = { text: '删除成功', icon: 'success' }, isAlreadyDone = isRecordGone, check,
}: Removal) {
  const removed = new Set<string>()
  return useSend({
    getEntries({ id = '' }: { id?: string }) {
      if (!removed.has(id)) return { id }
      toast('列表正在更新，请稍候')
    },
    question: () => question,
    check: async sent => check?.(sent!.id),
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

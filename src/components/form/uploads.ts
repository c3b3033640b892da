import { inject, nextTick, onScopeDispose, provide, reactive, type InjectionKey } from 'vue'
import { modal, toast } from '@/platform/dialogs'

/** How a field's files stand that are not stored yet. */
interface Waiting {
  uploading: boolean
  failed?: number
  /** Uploads those that have failed once more. */
  retry?: () => Promise<unknown>
}

const uploadsKey: InjectionKey<Map<symbol, Waiting>> = Symbol('uploads')

/** Lets the form around a field know of its files. */
export function useUploadMark() {
  const uploads = inject(uploadsKey, undefined)
  const own = Symbol('field')
  onScopeDispose(() => uploads?.delete(own))
  return (waiting: Waiting) => void uploads?.set(own, waiting)
}

/**
 * A form's side: whatever it does with its entries waits until none of its fields uploads any more. A file that couldn't be
 * uploaded gets another try, as the network may be back, and is left out only if the user says so.
 */
export function useUploadGuard() {
  const uploads = reactive(new Map<symbol, Waiting>())
  provide(uploadsKey, uploads)
  return async (send: () => unknown) => {
    const fields = [...uploads.values()]
    if (fields.some(({ uploading }) => uploading)) return toast('文件正在上传，请稍候')
    await Promise.all(fields.map(({ failed, retry }) => failed && retry?.()))
    await nextTick()
    const failed = [...uploads.values()].reduce((sum, { failed = 0 }) => sum + failed, 0)
    if (failed) {
      const text = `有${failed}个文件没有上传成功。点击该文件可以重新上传，继续提交则不包含它。`
      const { confirm } = await modal({ title: '提示', text, confirmText: '继续提交', cancelText: '返回查看' })
      if (!confirm) return
    }
    await send()
  }
}

import { inject, onScopeDispose, provide, reactive, type InjectionKey } from 'vue'
import { toast } from '@/platform/dialogs'

/** The fields of a form whose files are still on their way. */
const uploadsKey: InjectionKey<Set<symbol>> = Symbol('uploads')

/** Lets the form around a field know while it uploads. */
export function useUploadMark() {
  const uploads = inject(uploadsKey, undefined)
  const own = Symbol('field')
  const mark = (uploading: boolean) => void (uploading ? uploads?.add(own) : uploads?.delete(own))
  onScopeDispose(() => mark(false))
  return mark
}

/** A form's side: whatever it does with its entries waits until none of its fields uploads any more. */
export function useUploadGuard() {
  const uploads = reactive(new Set<symbol>())
  provide(uploadsKey, uploads)
  return (send: () => unknown) => void (uploads.size ? toast('文件正在上传，请稍候') : send())
}

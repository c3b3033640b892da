import { inject, onScopeDispose, type InjectionKey } from 'vue'

/** The fields of a form whose files are still on their way. */
export const uploadsKey: InjectionKey<Set<symbol>> = Symbol('uploads')

/** Lets the form around a field know while it uploads. */
export function useUploadMark() {
  const uploads = inject(uploadsKey, undefined)
  const own = Symbol('field')
  const mark = (uploading: boolean) => void (uploading ? uploads?.add(own) : uploads?.delete(own))
  onScopeDispose(() => mark(false))
  return mark
}

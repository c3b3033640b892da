import { CUSTOM_FIELD_INJECTION_KEY } from '@vant/use'
import { inject, nextTick, onScopeDispose, provide, watch, type InjectionKey, type Ref } from 'vue'
import { modal, toast } from '@/platform/dialogs'
import { usePage, type Page } from '@/platform/pages'

/** How a field's files stand that are not stored yet. */
interface FieldFiles {
  uploading: Readonly<Ref<boolean>>
  failed?: Readonly<Ref<number>>
  /** Uploads those that have failed once more. */
  retry?: () => Promise<unknown>
  /** They are being sent: from now on a record may hold them. */
  sent?: () => void
}

const formKey: InjectionKey<Set<FieldFiles>> = Symbol('form')
/** Fields that stand in no form. What the page sends takes them along. */
const loose = new WeakMap<Page, Set<FieldFiles>>()
function looseIn(page: Page) {
  if (!loose.has(page)) loose.set(page, new Set())
  return loose.get(page)!
}

/** Lets whatever sends a field know of its files. */
export function useFieldFiles(files: FieldFiles) {
  const fields = inject(formKey, undefined) ?? looseIn(usePage())
  fields.add(files)
  onScopeDispose(() => fields.delete(files))
  const field = inject(CUSTOM_FIELD_INJECTION_KEY, undefined)
  watch(files.uploading, isComing => isComing && field?.resetValidation()) // it was missing, and isn't any more
}

/** The side of what sends: nothing goes out while files of its fields, or of the page's own, are on their way. */
export function useUploadGuard() {
  const inForm = new Set<FieldFiles>()
  provide(formKey, inForm)
  const onPage = looseIn(usePage())
  const fields = () => [...onPage, ...inForm]

  function mustWait() {
    const isWaiting = fields().some(({ uploading }) => uploading.value)
    if (isWaiting) toast('文件正在上传，请稍候')
    return isWaiting
  }
  /** A file that couldn't be uploaded gets another try, as the network may be back, and is left out only if the user says so. */
  async function unlessUploading(send: () => unknown) {
    if (mustWait()) return
    await Promise.all(fields().map(({ failed, retry }) => failed?.value && retry?.()))
    await nextTick()
    const failed = fields().reduce((sum, { failed }) => sum + (failed?.value ?? 0), 0)
    if (failed) {
      const text = `有${failed}个文件上传失败。可返回点击文件重新上传；继续提交将不包含这些文件。`
      const { confirm } = await modal({ title: '提示', text, confirmText: '继续提交', cancelText: '返回查看' })
      if (!confirm) return
    }
    for (const { sent } of fields()) sent?.()
    await send()
  }
  return { mustWait, unlessUploading }
}

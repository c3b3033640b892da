import { CUSTOM_FIELD_INJECTION_KEY } from '@vant/use'
import { computed, inject, onScopeDispose, provide, shallowReactive, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { createUserCheck } from '@/api/token'
import { modal } from '@/platform/dialogs'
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
  if (!loose.has(page)) loose.set(page, shallowReactive(new Set()))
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

/** For what sends a form: it waits for the files of its fields, and of the page's own, and then goes out by itself. */
export function useUploadGuard() {
  const inForm = shallowReactive(new Set<FieldFiles>())
  provide(formKey, inForm)
  const onPage = looseIn(usePage())
  const fields = () => [...onPage, ...inForm]
  const isUploading = () => fields().some(({ uploading }) => uploading.value)

  /** Runs as soon as the files are there. */
  const waiting = shallowRef<() => unknown>()
  const callOff = () => void (waiting.value = undefined)
  watch(isUploading, (isComing) => {
    const goOn = waiting.value
    if (isComing || !goOn) return
    callOff()
    goOn()
  }, { flush: 'post' })

  /** Files that couldn't be uploaded get another try, as the network may be back. Answers whether `goOn` has to wait for any. */
  function mustWait(goOn: () => unknown) {
    for (const { failed, retry } of fields()) if (failed?.value) void retry?.()
    if (!isUploading()) return false
    const isSameUser = createUserCheck()
    waiting.value = () => isSameUser() && goOn()
    return true
  }
  /** A file that couldn't be uploaded is left out only if the user says so. */
  async function sendStored(send: () => unknown) {
    const failed = fields().reduce((sum, { failed }) => sum + (failed?.value ?? 0), 0)
    if (failed) {
      const text = `有${failed}个文件上传失败。可返回点击文件重新上传；继续提交将不包含这些文件。`
      const { confirm } = await modal({ title: '提示', text, confirmText: '继续提交', cancelText: '返回查看' })
      if (!confirm) return
    }
    for (const { sent } of fields()) sent?.()
    await send()
  }
  const sendWithFiles = (send: () => unknown) => mustWait(() => sendStored(send)) || sendStored(send)
  return { isWaiting: computed(() => Boolean(waiting.value)), callOff, mustWait, sendStored, sendWithFiles }
}

import { CUSTOM_FIELD_INJECTION_KEY } from '@vant/use'
import { computed, inject, onScopeDispose, provide, shallowReactive, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { createUserCheck } from '@/api/token'
import { modal } from '@/platform/dialogs'
import { usePage, type Page } from '@/platform/pages'

/** What a form has to know about the files of one of its fields. */
interface FieldFiles {
  uploading: Readonly<Ref<boolean>>
  failedCount?: Readonly<Ref<number>>
  /** Uploads the failed files again. */
  retry?: () => Promise<unknown>
  /** Called when the form is sent. After that, the files mustn't be deleted, because a record may use them. */
  onSent?: () => void
}

const formKey: InjectionKey<Set<FieldFiles>> = Symbol('form')
/** Upload fields that aren't inside a form. All forms of the page wait for them too. */
const fieldsByPage = new WeakMap<Page, Set<FieldFiles>>()
function fieldsOfPage(page: Page) {
  if (!fieldsByPage.has(page)) fieldsByPage.set(page, shallowReactive(new Set()))
  return fieldsByPage.get(page)!
}

/** Registers the files of a field. Its form waits until they have uploaded. */
export function useFieldFiles(files: FieldFiles) {
  const fields = inject(formKey, undefined) ?? fieldsOfPage(usePage())
  fields.add(files)
  onScopeDispose(() => fields.delete(files))
  const field = inject(CUSTOM_FIELD_INJECTION_KEY, undefined)
  // Removes the message that a file is required.
  watch(files.uploading, isUploading => isUploading && field?.resetValidation())
}

/** Makes a form wait until the files of its fields and of its page have uploaded. */
export function useUploadGuard() {
  const inForm = shallowReactive(new Set<FieldFiles>())
  provide(formKey, inForm)
  const onPage = fieldsOfPage(usePage())
  const fields = () => [...onPage, ...inForm]
  const isUploading = () => fields().some(({ uploading }) => uploading.value)

  /** The function that runs when the files have uploaded. */
  const afterUploads = shallowRef<() => unknown>()
  const cancelSending = () => void (afterUploads.value = undefined)
  watch(isUploading, (stillUploading) => {
    const goOn = afterUploads.value
    if (stillUploading || !goOn) return
    cancelSending()
    goOn()
  }, { flush: 'post' })

  /**
   * Uploads failed files again, because the network may be back. If files are uploading, this returns true, and `goOn` runs after the
   * uploads.
   */
  function waitForUploads(goOn: () => unknown) {
    for (const { failedCount, retry } of fields()) if (failedCount?.value) void retry?.()
    if (!isUploading()) return false
    const isSameUser = createUserCheck()
    afterUploads.value = () => isSameUser() && goOn()
    return true
  }
  /** Sends the form. If some files couldn't be uploaded, the user is first asked whether to send the form without them. */
  async function confirmAndSend(send: () => unknown) {
    const failed = fields().reduce((sum, { failedCount }) => sum + (failedCount?.value ?? 0), 0)
    if (failed) {
      const text = `有${failed}个文件上传失败。可返回点击文件重新上传；继续提交将不包含这些文件。`
      const { confirm } = await modal({ title: '提示', text, confirmText: '继续提交', cancelText: '返回查看' })
      if (!confirm) return
    }
    for (const { onSent } of fields()) onSent?.()
    await send()
  }
  const sendWithFiles = (send: () => unknown) => waitForUploads(() => confirmAndSend(send)) || confirmAndSend(send)
  return { isWaiting: computed(() => Boolean(afterUploads.value)), cancelSending, waitForUploads, confirmAndSend, sendWithFiles }
}

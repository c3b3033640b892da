import { CUSTOM_FIELD_INJECTION_KEY } from '@vant/use'
import { computed, inject, onScopeDispose, provide, shallowReactive, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { createUserCheck } from '@/api/token'
import { modal } from '@/platform/dialogs'
import { usePage, type Page } from '@/platform/pages'

interface FieldFiles {
  uploading: Readonly<Ref<boolean>>
  failedCount?: Readonly<Ref<number>>
  retry?: () => Promise<unknown>
  /** After this call, the files mustn't be deleted, because a record may use them. */
  onSent?: () => void
}

const formKey: InjectionKey<Set<FieldFiles>> = Symbol('form')
const fieldsByPage = new WeakMap<Page, Set<FieldFiles>>()
function fieldsOfPage(page: Page) {
  if (!fieldsByPage.has(page)) fieldsByPage.set(page, shallowReactive(new Set()))
  return fieldsByPage.get(page)!
}

export function useFieldFiles(files: FieldFiles) {
  const fields = inject(formKey, undefined) ?? fieldsOfPage(usePage())
  fields.add(files)
  onScopeDispose(() => fields.delete(files))
  const field = inject(CUSTOM_FIELD_INJECTION_KEY, undefined)
  watch(files.uploading, isUploading => isUploading && field?.resetValidation())
}

export function useUploadGuard() {
  const inForm = shallowReactive(new Set<FieldFiles>())
  provide(formKey, inForm)
  const onPage = fieldsOfPage(usePage())
  const fields = () => [...onPage, ...inForm]
  const isUploading = () => fields().some(({ uploading }) => uploading.value)

  const afterUploads = shallowRef<() => unknown>()
  const cancelSending = () => void (afterUploads.value = undefined)
  watch(isUploading, (stillUploading) => {
    const goOn = afterUploads.value
    if (stillUploading || !goOn) return
    cancelSending()
    goOn()
  }, { flush: 'post' })

  /** Returns true if files are uploading. Then `goOn` runs after the uploads. */
  function waitForUploads(goOn: () => unknown) {
    for (const { failedCount, retry } of fields()) if (failedCount?.value) void retry?.()
    if (!isUploading()) return false
    const isSameUser = createUserCheck()
    afterUploads.value = () => isSameUser() && goOn()
    return true
  }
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

import { CUSTOM_FIELD_INJECTION_KEY } from '@vant/use'
import { computed, inject, onBeforeMount, onScopeDispose, provide, ref, shallowReactive, watch, type InjectionKey, type Ref } from 'vue'
import { isUnanswered } from '@/api/failures'
import { userNumber } from '@/api/token'
import { useIsOnTop } from '@/composables/useIsOnTop'
import { pageDialogs } from '@/platform/dialogs'
import { continueInBackground, queueModal, usePage, type Page } from '@/platform/pages'
import { store } from '@/store'
import { isFilled } from '@/utils/rules'
import { forgetUnsentForm, noteWaitingForm } from './waitingForms'

interface FieldFiles {
  uploading: Readonly<Ref<boolean>>
  failedCount?: Readonly<Ref<number>>
  /** Some files upload by themselves when the network is back. */
  waitsForNetwork?: Readonly<Ref<boolean>>
  /** How many pictures have left the field because nobody could see them. */
  refusedCount?: Readonly<Ref<number>>
  retry?: () => Promise<unknown>
  /** After this call, the files mustn't be deleted, because a record may use them. */
  onSent?: () => void
}

const formKey: InjectionKey<Set<FieldFiles>> = Symbol('form')
/** Returns false while the form's sheet is closed. */
export const formShownKey: InjectionKey<() => boolean> = Symbol('formShown')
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
  // A required field isn't empty if its file is still uploading.
  onBeforeMount(() => {
    const readValue = field?.customValue.value
    if (readValue) field.customValue.value = () => files.uploading.value && !isFilled(readValue()) ? '上传中' : readValue()
  })
}

/**
 * Sends a form after its files have uploaded, even if the user has left the page meanwhile. A sheet gives its own title, and `isShown`
 * returns false if the user has closed it, but not its page. If `waitsOffline` returns true, the form also waits until the network is back.
 */
export function useUploadGuard(isShown = () => true, title?: () => string, waitsOffline = () => false) {
  const inForm = shallowReactive(new Set<FieldFiles>())
  provide(formKey, inForm)
  provide(formShownKey, isShown)
  const page = usePage()
  const { modal } = pageDialogs()
  const onPage = fieldsOfPage(page)
  const fields = () => [...onPage, ...inForm]
  const isUploading = () => fields().some(({ uploading, waitsForNetwork }) =>
    uploading.value || (waitsOffline() && waitsForNetwork?.value))

  const formTitle = () => title?.() ?? page.title
  /** With "unsent", the page stays in the background, so that the user finds their pictures again when they come back to it. */
  const progress = ref<'none' | 'waiting' | 'sending' | 'unsent'>('none')
  let endNote = () => {}
  watch(progress, (now) => {
    endNote()
    endNote = now === 'waiting' ? noteWaitingForm(formTitle()) : () => {}
  }, { flush: 'sync' })
  onScopeDispose(() => endNote())
  const isOnTop = useIsOnTop()
  const hasLeftPage = continueInBackground(() => progress.value !== 'none')
  const countAll = (count: 'failedCount' | 'refusedCount') => fields().reduce((sum, files) => sum + (files[count]?.value ?? 0), 0)
  const choicesNow = () => [store.communityId, store.currentHouse.houseId, countAll('refusedCount')].join()
  let sendAgain: () => unknown
  let choicesAtTap = ''

  function sayNotSent() {
    const text = '图片没有上传成功，或内容需要核对，所以没有提交。已填写的内容仍保留，请重新进入填写页面，核对后再提交。'
    void queueModal(modal => modal({ title: `${formTitle()}未提交`, text, showCancel: false, confirmText: '知道了' }))
  }
  /** Call this if the form can't be sent after all. */
  function stop() {
    const isUnnoticed = ['waiting', 'sending'].includes(progress.value) && !(isOnTop() && isShown())
    progress.value = isUnnoticed ? 'unsent' : 'none'
    if (isUnnoticed) sayNotSent()
  }
  /** Call this if the user doesn't want to send the form any more. */
  const cancel = () => void (progress.value = 'none')
  onScopeDispose(() => progress.value === 'waiting' && sayNotSent())
  watch(userNumber, cancel, { flush: 'sync' })
  watch(isUploading, (stillUploading) => {
    if (stillUploading || progress.value !== 'waiting') return
    progress.value = 'sending'
    // The form may use the chosen community or house, so it isn't sent after the user has chosen another one. Without a picture that was
    // refused, the user may not want to send it either.
    return choicesNow() === choicesAtTap ? sendAgain() : stop()
  }, { flush: 'post' })

  function retryFailed() {
    for (const { failedCount, retry } of fields()) if (failedCount?.value) void retry?.()
  }

  async function confirmFailures() {
    const failed = countAll('failedCount')
    if (!failed) return true
    if (hasLeftPage() || !isOnTop() || !isShown()) return false
    const text = `有${failed}个文件上传失败。可返回点击文件重新上传；继续提交将不包含这些文件。`
    return (await modal({ title: '提示', text, confirmText: '继续提交', cancelText: '返回查看' })).confirm
  }

  /**
   * If files are uploading, `afterUploads` runs when they have uploaded or the user has removed them. `send` returns false if nothing was
   * sent.
   */
  async function sendWithFiles(send: () => unknown, afterUploads: () => unknown = () => sendWithFiles(send)) {
    void forgetUnsentForm(formTitle())
    if (isUploading()) {
      sendAgain = afterUploads
      choicesAtTap = choicesNow()
      progress.value = 'waiting'
      return
    }
    if (!await confirmFailures()) return stop()
    for (const { onSent } of fields()) onSent?.()
    try {
      if (await send() === false) stop()
      else progress.value = 'none'
    } catch (error) {
      // If only the answer got lost, the form may have arrived.
      if (isUnanswered(error)) progress.value = 'none'
      else stop()
      throw error
    }
  }
  return { isWaiting: computed(() => progress.value === 'waiting'), retryFailed, sendWithFiles, stop, cancel }
}

/** Toasts, dialogs, the loading indicator and action sheets. They lie over all pages and outlive them. */
import { markRaw, ref, shallowReactive, shallowRef } from 'vue'

export interface ToastOptions {
  text: string
  icon?: 'none' | 'success' | 'fail'
  /** How long it stays, in ms. */
  duration?: number
  /** Takes the taps meant for the page. */
  mask?: boolean
}

export interface ModalOptions {
  title?: string
  text?: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  confirmColor?: string
  /** Asks for one line of text. */
  input?: { placeholder?: string, value?: string }
}

export interface ModalAnswer {
  confirm: boolean
  content: string
}

export interface ActionSheetOptions {
  title?: string
  text?: string
  actions: string[]
}

interface Question<Options, Answer> {
  id: number
  options: Options
  answer: (answer: Answer) => void
}

export const shownToast = shallowRef<ToastOptions & { id: number }>()
export const shownLoading = shallowRef<{ text: string, mask: boolean }>()
export const openModals = shallowReactive<Question<ModalOptions, ModalAnswer>[]>([])
export const openSheet = shallowRef<Question<ActionSheetOptions, number | undefined>>()
export const sheetVisible = ref(false)

let count = 0

/** Shows a short message; a new one replaces the old one. */
export function toast(options: string | ToastOptions) {
  const toast = { duration: 2000, ...(typeof options === 'string' ? { text: options } : options), id: ++count }
  shownToast.value = toast
  setTimeout(() => {
    if (shownToast.value?.id === toast.id) shownToast.value = undefined
  }, toast.duration)
}

/** The indicator has nothing to do with toasts: hiding it leaves them alone. */
export function showLoading(text = '加载中', mask = true) {
  shownLoading.value = { text, mask }
}

export function hideLoading() {
  shownLoading.value = undefined
}

/** Asks, and answers what the user chose. Several questions lie on each other. */
export function modal(options: ModalOptions) {
  return new Promise<ModalAnswer>((resolve) => {
    const question = markRaw({
      id: ++count,
      options,
      answer: (answer: ModalAnswer) => {
        openModals.splice(openModals.indexOf(question), 1)
        resolve(answer)
      },
    })
    openModals.push(question)
  })
}

/** Offers any number of actions; answers the index of the chosen one, or nothing. */
export function actionSheet(options: ActionSheetOptions) {
  openSheet.value?.answer(undefined)
  return new Promise<number | undefined>((resolve) => {
    openSheet.value = {
      id: ++count,
      options,
      answer: (index) => {
        sheetVisible.value = false
        resolve(index)
      },
    }
    sheetVisible.value = true
  })
}

/** The back key answers the dialog on top with "cancel". */
export function dismissTopDialog() {
  if (sheetVisible.value) {
    openSheet.value?.answer(undefined)
    return true
  }
  const question = openModals.at(-1)
  question?.answer({ confirm: false, content: '' })
  return Boolean(question)
}

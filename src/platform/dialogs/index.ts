/** Toasts, dialogs, the loading indicator and action sheets, which show above all pages and stay when a page closes. */
import { computed, markRaw, ref, shallowReactive, shallowRef, type Component } from 'vue'
import { blockTaps, noteClosedByItself } from '../taps'

export interface ToastOptions {
  text: string
  icon?: 'none' | 'success' | 'fail'
  /** The shortest time for which it shows, in ms. Long texts show longer. */
  duration?: number
  /** The user can't tap the page during `duration`. */
  mask?: boolean
  /** The toast waits until the user has had time to read the toasts about their own actions. */
  lowPriority?: boolean
  /** Returns false if a waiting toast is no longer needed. */
  isStillNeeded?: () => boolean
}

export interface ModalOptions {
  /** The outside site that opens the dialog. It is missing if the app itself does. */
  site?: string
  title?: string
  text?: string
  confirmText?: string
  cancelText?: string
  showCancel?: boolean
  confirmColor?: string
  /** The dialog has a field for one line of text. */
  input?: { placeholder?: string, value?: string }
}

export interface ModalAnswer {
  confirm: boolean
  content: string
  /** True if the user has chosen nothing, because the back button or a change of the session closed the dialog. */
  isDismissed?: true
}

interface ActionSheetOptions {
  title?: string
  text?: string
  actions: string[]
}

interface PhoneScreen {
  component: Component
  props: object
}

interface Question<Options, Answer> {
  id: number
  options: Options
  /** The question only shows while this returns true. */
  isDue: () => boolean
  answer: (answer: Answer) => void
}

export const shownToast = shallowRef<ToastOptions & { id: number }>()
export const shownLoading = shallowRef<{ text: string, mask: boolean }>()
export const modals = shallowReactive<Question<ModalOptions, ModalAnswer>[]>([])
export const shownModals = computed(() => modals.filter(({ isDue }) => isDue()))
export const phoneScreens = shallowReactive<Question<PhoneScreen, unknown>[]>([])
export const currentSheet = shallowRef<Question<ActionSheetOptions, number | undefined>>()
export const sheetVisible = ref(false)

let count = 0

const root = document.documentElement
/** Returns for how many ms a text has to show so that people can read it. */
function readingTime(text: string) {
  const pace = root.classList.contains('tavo-old-mode') ? 250 : 150
  return Math.min(1000 + [...text].length * pace, 10000)
}

/** The user reads a toast about their own action until this time, by `performance.now()`. */
let readUntil = 0
/** The id of the latest toast. An earlier toast that still waits isn't shown any more. */
let latest = 0

/** Shows a short message; a new one replaces the old one. */
export function toast(options: string | ToastOptions): void {
  const message = { duration: 2000, ...(typeof options === 'string' ? { text: options } : options), id: ++count }
  latest = message.id
  const now = performance.now()
  if (message.lowPriority) {
    const show = () => latest === message.id && message.isStillNeeded?.() !== false && displayToast(message)
    return void setTimeout(show, Math.max(0, readUntil - now))
  }
  readUntil = now + message.duration
  displayToast(message)
}

function displayToast(toast: NonNullable<typeof shownToast.value> & { duration: number }) {
  const replaceLater = (next: typeof shownToast.value, ms: number) => setTimeout(() => {
    if (shownToast.value?.id === toast.id) shownToast.value = next
  }, ms)
  shownToast.value = toast
  replaceLater(undefined, Math.max(toast.duration, readingTime(toast.text)))
  if (toast.mask) replaceLater({ ...toast, mask: false }, toast.duration)
}

/** Hides the toast if it covers something more important. */
export const hideToast = () => void (shownToast.value = undefined)

/** Hides the loading indicator. Toasts stay. */
export function hideLoading() {
  shownLoading.value = undefined
}

/** Shows the loading indicator. Returns a function that hides it, but not a later one. */
export function showLoading(text = '加载中', { mask = true } = {}) {
  const indicator = shownLoading.value = { text, mask }
  return () => void (shownLoading.value === indicator && hideLoading())
}

/** Opens a question on top of the others. Only the first answer counts. */
function ask<Options, Answer>(open: Question<Options, Answer>[], options: Options, isDue = () => true) {
  return new Promise<Answer>((resolve) => {
    const question = markRaw({
      id: ++count,
      options,
      isDue,
      answer: (answer: Answer) => {
        const place = open.indexOf(question)
        if (place >= 0) open.splice(place, 1)
        resolve(answer)
      },
    })
    open.push(question)
  })
}

/** Shows a dialog and returns the user's choice. A new dialog shows on top of those that are open. */
export const modal = (options: ModalOptions, isDue?: () => boolean) => ask(modals, options, isDue)

/** Closes the dialogs that were opened with this condition. */
export function closeModals(isDue: () => boolean) {
  for (const question of [...modals]) if (question.isDue === isDue) question.answer({ confirm: false, content: '' })
}

/** Opens a screen of the phone, such as the scanner. Returns the screen's "answer", or nothing if the user presses back. */
export function showPhoneScreen<Answer>(component: Component, props = {}) {
  void blockTaps()
  return ask<PhoneScreen, unknown>(phoneScreens, { component, props }).finally(() => {
    noteClosedByItself() // Such a screen may close without a tap, for example when it has found a code.
    return blockTaps()
  }) as Promise<Answer | undefined>
}

/** Shows a list of actions and returns the index of the chosen action, or nothing if the user closes the list. */
export function actionSheet(options: ActionSheetOptions) {
  currentSheet.value?.answer(undefined)
  return new Promise<number | undefined>((resolve) => {
    currentSheet.value = {
      id: ++count,
      options,
      isDue: () => true,
      answer: (index) => {
        sheetVisible.value = false
        resolve(index)
      },
    }
    sheetVisible.value = true
  })
}

export const isDialogOpen = () => sheetVisible.value || shownModals.value.length + phoneScreens.length > 0

/** Cancels the dialog on top, or returns false if no dialog is open. */
export function dismissTopDialog() {
  if (sheetVisible.value) {
    currentSheet.value?.answer(undefined)
    return true
  }
  const question = shownModals.value.at(-1)
  const screen = phoneScreens.at(-1)
  if (question) question.answer({ confirm: false, content: '', isDismissed: true })
  else screen?.answer(undefined)
  return Boolean(question ?? screen)
}

/** Closes all dialogs. Call this when the session ends or another user signs in. */
export function dismissDialogs() {
  while (dismissTopDialog());
}

/** Toasts, dialogs, the loading indicator and action sheets. They lie over all pages and outlive them. */
import { computed, markRaw, ref, shallowReactive, shallowRef, type Component } from 'vue'
import { holdTaps, noteClosedByItself } from '../taps'

export interface ToastOptions {
  text: string
  icon?: 'none' | 'success' | 'fail'
  /** The shortest time for which it shows, in ms. Long texts show longer. */
  duration?: number
  /** For this time the page takes no taps. */
  mask?: boolean
  /** The toast is about nothing that the user has done: it waits until they have read the word on that. */
  waits?: boolean
  /** Returns false when a toast that `waits` needn't be shown any more. */
  isWanted?: () => boolean
}

export interface ModalOptions {
  /** The site that asks, if it isn't the app. */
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
  /** The dialog was closed by the back key or with its page, so the user has chosen nothing. */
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
export const openModals = shallowReactive<Question<ModalOptions, ModalAnswer>[]>([])
export const shownModals = computed(() => openModals.filter(({ isDue }) => isDue()))
export const openScreens = shallowReactive<Question<PhoneScreen, unknown>[]>([])
export const openSheet = shallowRef<Question<ActionSheetOptions, number | undefined>>()
export const sheetVisible = ref(false)

let count = 0

const root = document.documentElement
/** The time to read a text, in ms, with more for elders. There is a limit, since a service may send long texts. */
function readingTime(text: string) {
  const pace = root.classList.contains('tavo-old-mode') ? 250 : 150
  return Math.min(1000 + [...text].length * pace, 10000)
}

/** Until this time, the user reads a toast about their own action. */
let readUntil = 0
/** The id of the latest toast. One that still waits is dropped when another comes. */
let latest = 0

/** Shows a short message; a new one replaces the old one. */
export function toast(options: string | ToastOptions): void {
  const toast = { duration: 2000, ...(typeof options === 'string' ? { text: options } : options), id: ++count }
  latest = toast.id
  const now = performance.now()
  if (toast.waits) {
    const show = () => latest === toast.id && toast.isWanted?.() !== false && say(toast)
    return void setTimeout(show, Math.max(0, readUntil - now))
  }
  readUntil = now + toast.duration
  say(toast)
}

function say(toast: NonNullable<typeof shownToast.value> & { duration: number }) {
  const become = (next: typeof shownToast.value, ms: number) => setTimeout(() => {
    if (shownToast.value?.id === toast.id) shownToast.value = next
  }, ms)
  shownToast.value = toast
  become(undefined, Math.max(toast.duration, readingTime(toast.text)))
  if (toast.mask) become({ ...toast, mask: false }, toast.duration)
}

/** Hides the toast if it covers something more important. */
export const hideToast = () => void (shownToast.value = undefined)

/** The indicator has nothing to do with toasts: hiding it leaves them alone. */
export function hideLoading() {
  shownLoading.value = undefined
}

/** Returns a function that hides this indicator, but not a later one. */
export function showLoading(text = '加载中', { mask = true } = {}) {
  const own = shownLoading.value = { text, mask }
  return () => void (shownLoading.value === own && hideLoading())
}

/** Lays a question over those still open; only its first answer counts. */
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

/** Shows a dialog and returns the user's choice. Several dialogs lie on each other. */
export const modal = (options: ModalOptions, isDue?: () => boolean) => ask(openModals, options, isDue)

/** Closes the dialogs that wait for this condition. */
export function withdraw(isDue: () => boolean) {
  for (const question of [...openModals]) if (question.isDue === isDue) question.answer({ confirm: false, content: '' })
}

/**
 * Opens a screen of the phone itself, such as its scanner, over all pages. It closes with its event "answer";
 * the back key returns nothing.
 */
export function phoneScreen<Answer>(component: Component, props = {}) {
  void holdTaps()
  return ask<PhoneScreen, unknown>(openScreens, { component, props }).finally(() => {
    noteClosedByItself() // A scanner closes by itself when it has found a code.
    return holdTaps()
  }) as Promise<Answer | undefined>
}

/** Offers any number of actions; returns the index of the chosen one, or nothing. */
export function actionSheet(options: ActionSheetOptions) {
  openSheet.value?.answer(undefined)
  return new Promise<number | undefined>((resolve) => {
    openSheet.value = {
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

export const isDialogOpen = () => sheetVisible.value || shownModals.value.length + openScreens.length > 0

/** The back key answers the dialog on top with "cancel". */
export function dismissTopDialog() {
  if (sheetVisible.value) {
    openSheet.value?.answer(undefined)
    return true
  }
  const question = shownModals.value.at(-1)
  const screen = openScreens.at(-1)
  if (question) question.answer({ confirm: false, content: '', isDismissed: true })
  else screen?.answer(undefined)
  return Boolean(question ?? screen)
}

/** Closes all dialogs, because the user has changed. */
export function dismissDialogs() {
  while (dismissTopDialog());
}

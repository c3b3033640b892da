/** Toasts, dialogs, the loading indicator and action sheets. They lie over all pages and outlive them. */
import { computed, markRaw, ref, shallowReactive, shallowRef, type Component } from 'vue'
import { holdTaps, noteClosedByItself } from '../taps'

export interface ToastOptions {
  text: string
  icon?: 'none' | 'success' | 'fail'
  /** How long it stays at least, in ms: one that takes longer to read stays longer. */
  duration?: number
  /** Takes the taps meant for the page, for no longer than that. */
  mask?: boolean
  /** It is about nothing that the user has done: they read the word on that first. */
  waits?: boolean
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
  /** Asks for one line of text. */
  input?: { placeholder?: string, value?: string }
}

export interface ModalAnswer {
  confirm: boolean
  content: string
  /** Closed by the back key or with its page: nobody has chosen anything. */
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
  /** It waits unseen while this doesn't hold. */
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
/** In ms: a second to notice it, then letter by letter; elders take their time. What a service says can be without end. */
function readingTime(text: string) {
  const pace = root.classList.contains('tavo-old-mode') ? 250 : 150
  return Math.min(1000 + [...text].length * pace, 10000)
}

/** Until then the user reads what became of their own doing. */
let readUntil = 0
/** The one that was wanted last: what still waits gives way to it. */
let latest = 0

/** Shows a short message; a new one replaces the old one. */
export function toast(options: string | ToastOptions): void {
  const toast = { duration: 2000, ...(typeof options === 'string' ? { text: options } : options), id: ++count }
  latest = toast.id
  const now = performance.now()
  if (toast.waits && now < readUntil) return void setTimeout(() => latest === toast.id && say(toast), readUntil - now)
  if (!toast.waits) readUntil = now + toast.duration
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

/** For what says more than the toast, and lies below it. */
export const hideToast = () => void (shownToast.value = undefined)

/** The indicator has nothing to do with toasts: hiding it leaves them alone. */
export function hideLoading() {
  shownLoading.value = undefined
}

/** Answers how to hide it again: whoever is late doesn't hide what the next page waits for. */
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

/** Asks, and answers what the user chose. Several questions lie on each other. */
export const modal = (options: ModalOptions, isDue?: () => boolean) => ask(openModals, options, isDue)

/** Takes back what was to wait for this. */
export function withdraw(isDue: () => boolean) {
  for (const question of [...openModals]) if (question.isDue === isDue) question.answer({ confirm: false, content: '' })
}

/**
 * Opens a screen of the phone itself, such as its scanner, over all pages. It closes with its event "answer";
 * the back key answers nothing.
 */
export function phoneScreen<Answer>(component: Component, props = {}) {
  void holdTaps()
  return ask<PhoneScreen, unknown>(openScreens, { component, props }).finally(() => {
    noteClosedByItself() // a scanner does, once it has found a code
    return holdTaps()
  }) as Promise<Answer | undefined>
}

/** Offers any number of actions; answers the index of the chosen one, or nothing. */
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

/** Whom they were for has gone. */
export function dismissDialogs() {
  while (dismissTopDialog());
}

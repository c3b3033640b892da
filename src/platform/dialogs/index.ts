import { computed, markRaw, ref, shallowReactive, shallowRef, type Component } from 'vue'
import { noteClosedByItself } from '../pages/closedByItself'
import { blockTaps } from '../taps/newViews'

export interface ToastOptions {
  text: string
  icon?: 'none' | 'success' | 'fail'
  /** The shortest time in ms; long texts show longer. */
  duration?: number
  /** The user can't tap the page during `duration`. */
  mask?: boolean
  lowPriority?: boolean
  /** Asked just before the message shows, because the caller of a failed call may hide its message. */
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
  input?: { placeholder?: string, value?: string }
  /**
   * For a question that outside pages or links can open. They could make the user tap quickly where the confirm button appears, so this
   * button works only after a moment without taps.
   */
  needsCalm?: boolean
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
function readingTime(text: string) {
  const pace = root.classList.contains('tavo-old-mode') ? 250 : 150
  return Math.min(1000 + [...text].length * pace, 10000)
}

let readUntil = 0
let latest = 0
let latestImportant = 0

export function toast(options: string | ToastOptions): void {
  const message = { duration: 2000, ...(typeof options === 'string' ? { text: options } : options), id: ++count }
  const { id, lowPriority, isStillNeeded } = message
  const now = performance.now()
  const waitingTime = lowPriority ? Math.max(0, readUntil - now) : 0
  latest = id
  if (!lowPriority) {
    latestImportant = id
    readUntil = now + message.duration
  }
  if (!isStillNeeded) return displayToast(message)
  setTimeout(() => id === (lowPriority ? latest : latestImportant) && isStillNeeded() && displayToast(message), waitingTime)
}

function displayToast(toast: NonNullable<typeof shownToast.value> & { duration: number }) {
  const replaceLater = (next: typeof shownToast.value, ms: number) => setTimeout(() => {
    if (shownToast.value?.id === toast.id) shownToast.value = next
  }, ms)
  shownToast.value = toast
  replaceLater(undefined, Math.max(toast.duration, readingTime(toast.text)))
  if (toast.mask) replaceLater({ ...toast, mask: false }, toast.duration)
}

export const hideToast = () => void (shownToast.value = undefined)

export function hideLoading() {
  shownLoading.value = undefined
}

/** Returns a function that hides only this indicator, not a later one. */
export function showLoading(text = '加载中', { mask = true } = {}) {
  const indicator = shownLoading.value = { text, mask }
  return () => void (shownLoading.value === indicator && hideLoading())
}

function openDialog<Options, Answer>(open: Question<Options, Answer>[], options: Options, isDue = () => true) {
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

export const modal = (options: ModalOptions, isDue?: () => boolean) => openDialog(modals, options, isDue)

export function closeModals(isDue: () => boolean) {
  for (const question of [...modals]) if (question.isDue === isDue) question.answer({ confirm: false, content: '' })
}

export function showPhoneScreen<Answer>(component: Component, props = {}) {
  void blockTaps()
  return openDialog<PhoneScreen, unknown>(phoneScreens, { component, props }).finally(() => {
    noteClosedByItself() // Such a screen may close without a tap, for example when it has found a code.
    return blockTaps()
  }) as Promise<Answer | undefined>
}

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

export function dismissDialogs() {
  while (dismissTopDialog());
}

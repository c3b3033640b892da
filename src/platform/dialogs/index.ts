/**
 * Questions, choices, the phone's screens (such as photos, maps and the scanner) and the loading indicator belong to a page, and never show
 * above another one. `pageDialogs` opens them. Only messages belong to no page, and `toast` shows them.
 */
import { computed, markRaw, ref, shallowReactive, shallowRef, type Component, type Ref } from 'vue'
import { noteClosedByItself } from '../pages/closedByItself'
import { findPage } from '../pages/hooks'
import { pageStack, topPage, type Page } from '../pages/openPages'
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
  /** For questions about what the user has sent or recorded. If its page has closed, the question shows wherever the user is. */
  outlivesPage?: boolean
  /**
   * For a question that outside pages or links can open. They could make the user tap quickly where the confirm button appears, so this
   * button works only after a moment without taps.
   */
  needsCalm?: boolean
}

export interface ModalAnswer {
  confirm: boolean
  content: string
  /** True if the user has chosen nothing, because the back button, a change of the session or the end of the page closed the dialog. */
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

/** What belongs to no page may show above any page. */
interface OfPage {
  page?: Page
}
const isOnTop = ({ page }: OfPage) => !page || page === topPage()
/** The page has closed, or another tab shows. */
const hasLostPage = ({ page }: OfPage) => Boolean(page) && !pageStack.includes(page!)

interface Question<Options, Answer> extends OfPage {
  id: number
  options: Options
  isDue: () => boolean
  answer: (answer: Answer) => void
}

export const shownToast = shallowRef<ToastOptions & { id: number }>()
const loadingIndicators = shallowReactive<(OfPage & { text: string, mask: boolean })[]>([])
export const shownLoading = computed(() => loadingIndicators.findLast(isOnTop))
/** `typed` stays while another page covers the question. */
export const modals = shallowReactive<Question<ModalOptions & { typed: Ref<string> }, ModalAnswer>[]>([])
export const shownModals = computed(() =>
  modals.filter(question => (isOnTop(question) || (question.options.outlivesPage && hasLostPage(question))) && question.isDue()))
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

function removeFrom<Item>(list: Item[], item: Item) {
  const place = list.indexOf(item)
  if (place >= 0) list.splice(place, 1)
}

function openDialog<Options, Answer>(open: Question<Options, Answer>[], options: Options, page?: Page, isDue = () => true) {
  return new Promise<Answer>((resolve) => {
    const question = markRaw({
      id: ++count,
      options,
      page,
      isDue,
      answer: (answer: Answer) => {
        removeFrom(open, question)
        resolve(answer)
      },
    })
    open.push(question)
  })
}

const unanswered: ModalAnswer = { confirm: false, content: '', isDismissed: true }

export function closeModals(isDue: () => boolean) {
  for (const question of [...modals]) if (question.isDue === isDue) question.answer(unanswered)
}

/** Also ends the questions that wait on covered pages. */
export function endAllModals() {
  for (const question of [...modals]) question.answer(unanswered)
}

const dialogsOf = (page?: Page) => ({
  /** The question waits while another page covers its own. It ends unanswered if its page closes or another tab shows. */
  modal(options: ModalOptions, isDue?: () => boolean) {
    if (hasLostPage({ page }) && !options.outlivesPage) return Promise.resolve(unanswered)
    return openDialog(modals, { ...options, typed: ref(options.input?.value ?? '') }, page, isDue)
  },

  /** Returns the index of the choice. The sheet ends without a choice if another page shows. */
  async actionSheet(options: ActionSheetOptions) {
    if (!isOnTop({ page })) return
    currentSheet.value?.answer(undefined)
    return new Promise<number | undefined>((resolve) => {
      currentSheet.value = {
        id: ++count,
        options,
        page,
        isDue: () => true,
        answer: (index) => {
          sheetVisible.value = false
          resolve(index)
        },
      }
      sheetVisible.value = true
    })
  },

  /** The screen ends without an answer if another page shows. */
  async showPhoneScreen<Answer>(component: Component, props = {}) {
    if (!isOnTop({ page })) return
    void blockTaps()
    const answer = await openDialog<PhoneScreen, unknown>(phoneScreens, { component, props }, page)
    noteClosedByItself() // Such a screen may close without a tap, for example when it has found a code.
    await blockTaps()
    return answer as Answer | undefined
  },

  /** Returns a function that hides this indicator. */
  showLoading(text = '加载中', { mask = true } = {}) {
    const indicator = { text, mask, page }
    loadingIndicators.push(indicator)
    return () => removeFrom(loadingIndicators, indicator)
  },
})

/**
 * Call this function in a component's setup, or else at the very start of what a tap runs. Later, another page may be on top, and would get
 * the question.
 */
export const pageDialogs = (page = findPage() ?? topPage()) => dialogsOf(page)

/** For questions that aren't about a page, such as those of the phone and of other apps. */
export const onAnyPage = dialogsOf()

/** Call this function when another page shows. */
export function leaveDialogs() {
  for (const question of modals.filter(question => hasLostPage(question) && !question.options.outlivesPage)) question.answer(unanswered)
  for (const screen of phoneScreens.filter(screen => !isOnTop(screen))) screen.answer(undefined)
  if (currentSheet.value && !isOnTop(currentSheet.value)) currentSheet.value.answer(undefined)
}

export const isDialogOpen = () => sheetVisible.value || shownModals.value.length + phoneScreens.length > 0

export function dismissTopDialog() {
  if (sheetVisible.value) {
    currentSheet.value?.answer(undefined)
    return true
  }
  const question = shownModals.value.at(-1)
  const screen = phoneScreens.at(-1)
  if (question) question.answer(unanswered)
  else screen?.answer(undefined)
  return Boolean(question ?? screen)
}

export function dismissDialogs() {
  while (dismissTopDialog());
}

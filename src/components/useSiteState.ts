import { useEventListener } from '@vant/use'
import { computed, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { phoneScreens, shownModals } from '@/platform/dialogs'
import { topPage, usePage } from '@/platform/pages'
import { useSiteTaps } from './useSiteTaps'

const isTextField = (element?: Element) => Boolean(element?.matches('input, textarea'))

/** Whoever has a mouse may type digits, while others tap them on the screen. */
const isComputer = () => matchMedia('(any-pointer: fine)').matches

function emptyFramesIn(site: Window) {
  for (let index = 0; index < site.length; index++) site[index].location.replace('about:blank')
}

interface SiteOptions {
  /** The site is a document in a form. */
  embedded: boolean
  isTrusted: () => boolean
  /** Runs when the site has the focus, and may have it. */
  onFocus: () => void
}

/**
 * A script in a site, such as that of an advertisement, can take the focus, and then gets all that the user types. So a site is
 * - "hidden" while the user may type above it. It keeps running and gets its answers, but its fields can't take the focus;
 * - "closed" if it takes the focus nevertheless, until the user comes back to it. A site that isn't trusted is closed under all pages.
 *
 * While the user types in a form, they can still tap and scroll in a document of this form. If the document then takes the focus, the app
 * can't know at once whether that was a tap or a script. So it takes the focus away, and the next key goes to the text field again.
 */
export function useSiteState(place: Ref<HTMLElement | null>, { embedded, isTrusted, onFocus }: SiteOptions) {
  const page = usePage()
  const isUnderPage = () => page !== topPage()
  const hasFocus = () => Boolean(place.value?.contains(document.activeElement))

  /** The app's element that has the focus, or from which the site has taken it. */
  const focused = shallowRef<HTMLElement>()
  const isCovered = () => isUnderPage() || phoneScreens.length > 0
  /** Most pages, maps and pictures have no text field, and the site would flash when they close. */
  const hasTypedAbove = ref(false)
  useEventListener('focusin', ({ target }) => {
    if (hasFocus()) return
    focused.value = target as HTMLElement
    hasTypedAbove.value ||= isCovered() && isTextField(focused.value)
  })
  watch(isCovered, covered => (hasTypedAbove.value &&= covered))

  const mayTypeAbove = computed(() => {
    const { popups, showsSite, hearsKeys } = topPage() ?? page
    return hasTypedAbove.value || (isUnderPage() && Boolean(showsSite || hearsKeys))
      // Questions with only buttons don't count, because some payment pages always take the focus back.
      || shownModals.value.some(({ options }) => options.input)
      // A document in a form stays visible under the form's own popups, most of which have no text field.
      || (!embedded && [...popups].some(isOpen => isOpen()))
  })
  const isTypingBeside = computed(() => embedded && !isUnderPage() && !mayTypeAbove.value && isTextField(focused.value))

  const hasStolenFocus = ref(false)
  const state = computed(() => {
    if (hasStolenFocus.value || (isUnderPage() && !isTrusted())) return 'closed'
    return mayTypeAbove.value ? 'hidden' : 'shown'
  })

  let thefts = 0
  let hasPressedKey = false
  /** The document has taken the focus from a text field, perhaps because of a tap. */
  let isInDoubt = false
  const { isAppInUse, hasTappedSite } = useSiteTaps()
  useEventListener('keydown', () => {
    hasPressedKey = true
    if (isInDoubt) focused.value?.focus({ preventScroll: true })
    isInDoubt = false
  }, { capture: true })
  useEventListener('pointerdown', () => {
    if (isInDoubt) focused.value = undefined
    isInDoubt = false
  }, { capture: true })
  /** True while the user types quickly. They don't tap in the document then, so only a script could give it the focus. */
  const isInert = computed(() => isTypingBeside.value && isAppInUse.value)
  watch(() => isUnderPage() || mayTypeAbove.value || isTypingBeside.value, () => {
    hasStolenFocus.value = hasPressedKey = isInDoubt = false
    thefts = 0
  })
  function noteTheft(frame: HTMLIFrameElement) {
    const mayAskForPassword = !embedded && !isUnderPage() && isTrusted()
    if (!mayAskForPassword) return void (hasStolenFocus.value = true)
    // The site waits for the user's answer, such as the payment password, and would lose it if it closed. So the app first only takes the
    // focus back. On a phone, the user taps the digits, and the site can't hear taps. If the user may press keys, the app also empties the
    // frames in the site, such as that of an advertisement. If this doesn't help either, the site closes once the user types.
    const isTyping = hasPressedKey || isTextField(focused.value)
    if (!isTyping && !isComputer()) return
    thefts++
    if (thefts === 5) emptyFramesIn(frame.contentWindow!)
    else if (thefts > 15 && isTyping) hasStolenFocus.value = true
  }

  function checkFocus(hasTapped = false) {
    const element = document.activeElement as HTMLElement
    const hasLeftField = hasTapped && isTypingBeside.value && !isInert.value && element !== focused.value
    if (hasLeftField || (element === document.body && !isInDoubt)) focused.value = undefined
    if (!hasFocus()) return
    if (!mayTypeAbove.value && !isTypingBeside.value) return onFocus()
    // After each key, the app doubts taps for five seconds. Nobody taps this often in that time, but a script does.
    if (isTypingBeside.value && !isInert.value && ++thefts < 30) {
      isInDoubt = true
      return element.blur()
    }
    noteTheft(element as HTMLIFrameElement)
    if (focused.value) focused.value.focus({ preventScroll: true })
    else element.blur()
  }
  // While the listeners of "blur" run, the app can't take the focus back yet. A key that the site hears after that would look like a tap.
  useEventListener('blur', () => void setTimeout(checkFocus, 0, hasTappedSite()))
  // No event tells that the focus has moved while the user was in another app or in another site.
  const checking = setInterval(checkFocus, 300)
  onScopeDispose(() => clearInterval(checking))

  return { state, isInert }
}

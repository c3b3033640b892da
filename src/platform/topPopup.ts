import { followNewView } from './taps/newViews'

export const isVisible = (part: Element) => part.getClientRects().length > 0 && getComputedStyle(part).visibility === 'visible'

const isOpen = (popup: Element) => isVisible(popup) && !popup.closest('[class*="-leave-active"]')
/** Each popup that opens gets a higher `z-index` than those before it. */
const levelOf = (popup: Element) => Number(getComputedStyle(popup).zIndex) || 0
const topPopupIn = (place: string) =>
  [...document.querySelectorAll<HTMLElement>(`${place} :is([role=dialog], [role=alertdialog])`)]
    .filter(isOpen).sort((one, other) => levelOf(one) - levelOf(other)).at(-1)
export const topPopup = () => topPopupIn('.dialog-host') ?? topPopupIn('.page.top')

/** What is hidden now, because it is behind the top popup. */
let hidden: Element[] = []

/** A popup covers only the nearest element with `contain`. So a dialog of an outside site leaves the button free that closes the site. */
function partsBehind(popup: Element) {
  const parts: Element[] = []
  let part = popup
  do {
    const parent = part.parentElement!
    for (const beside of parent.children)
      if (beside !== part && (hidden.includes(beside) || !beside.matches('[role=status], [aria-hidden=true]'))) parts.push(beside)
    part = parent
  } while (getComputedStyle(part).contain === 'none' && part !== document.body)
  return parts
}

/**
 * If something has the focus while it is hidden, Chrome ignores `aria-hidden` there from then on. So the part with the focus is only hidden
 * once the popup has taken the focus, and is shown again as soon as the focus returns.
 */
function hideBehindPopup() {
  const popup = topPopup()
  const parts = popup ? partsBehind(popup).filter(part => !part.contains(document.activeElement)) : []
  hidden.filter(part => !parts.includes(part)).forEach(part => part.removeAttribute('aria-hidden'))
  parts.filter(part => !hidden.includes(part)).forEach(part => part.setAttribute('aria-hidden', 'true'))
  hidden = parts
}

function focusPopup(popup: HTMLElement) {
  const { activeElement } = document
  if (!popup.contains(activeElement) && !activeElement?.matches('input, textarea')) popup.focus({ preventScroll: true })
}

document.addEventListener('focusin', hideBehindPopup)
let current: HTMLElement | undefined
const sizes = new ResizeObserver(() => {
  const popup = topPopup()
  if (popup && popup !== current) {
    focusPopup(popup)
    followNewView()
  }
  current = popup
  hideBehindPopup()
})
/**
 * Whenever this page or popup opens or closes, the top popup gets the focus, and screen readers no longer find what is behind it. Those on
 * Android ignore `aria-modal`. `inert` would hide it too, but pages set that themselves while they send something.
 */
export const followPopups = (pageOrPopup: Element) => sizes.observe(pageOrPopup)

export const isVisible = (part: Element) => part.getClientRects().length > 0 && getComputedStyle(part).visibility === 'visible'

const isOpen = (popup: Element) => isVisible(popup) && !popup.closest('[class*="-leave-active"]')
/** Each popup that opens gets a higher `z-index` than those before it. */
const levelOf = (popup: Element) => Number(getComputedStyle(popup).zIndex) || 0
const topPopupIn = (place: string) =>
  [...document.querySelectorAll<HTMLElement>(`${place} :is([role=dialog], [role=alertdialog])`)]
    .filter(isOpen).sort((one, other) => levelOf(one) - levelOf(other)).at(-1)
export const topPopup = () => topPopupIn('.dialog-host') ?? topPopupIn('.page.top')

/** A popup covers only the nearest element with `contain`. So a dialog of an outside site leaves the button free that closes the site. */
function partsBehind(popup: Element) {
  const parts: Element[] = []
  let part = popup
  do {
    const parent = part.parentElement!
    for (const beside of parent.children) if (beside !== part && !beside.matches('[role=status], [aria-hidden=true]')) parts.push(beside)
    part = parent
  } while (getComputedStyle(part).contain === 'none' && part !== document.body)
  return parts
}

let current: Element | undefined
let hidden: Element[] = []
function hideBehindPopup() {
  const popup = topPopup()
  if (popup === current) return
  current = popup
  hidden.forEach(part => part.removeAttribute('aria-hidden'))
  hidden = popup ? partsBehind(popup) : []
  hidden.forEach(part => part.setAttribute('aria-hidden', 'true'))
}

const sizes = new ResizeObserver(hideBehindPopup)
/**
 * Hides what is behind the popup from screen readers whenever it is open. Those on Android ignore `aria-modal`. `inert` would hide it too,
 * but pages set that themselves while they send something.
 */
export const hideBehind = (popup: Element) => sizes.observe(popup)

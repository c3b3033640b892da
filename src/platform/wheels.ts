/** Makes Vant's pickers usable with a keyboard, a screen reader and the wheel of a mouse. */

function markRows(wheel: Element) {
  for (const row of wheel.children as Iterable<Element> & HTMLCollectionOf<HTMLElement>) {
    const isChosen = row.matches('[class*="--selected"]')
    row.setAttribute('role', 'option')
    row.setAttribute('aria-selected', String(isChosen))
    row.setAttribute('aria-disabled', String(row.matches('[class*="--disabled"]')))
    row.tabIndex = isChosen ? 0 : -1
  }
}

/** In px. */
const rowHeight = 44
function turnWithMouse(wheel: Element) {
  let distance = 0
  wheel.parentElement!.addEventListener('wheel', (event) => {
    event.preventDefault() // Otherwise the page behind would scroll.
    distance += event.deltaY
    if (Math.abs(distance) < rowHeight) return
    const rows = [...wheel.querySelectorAll<HTMLElement>('[role=option]:not([aria-disabled=true])')]
    rows[rows.findIndex(row => row.matches('[aria-selected=true]')) + Math.sign(distance)]?.click()
    distance = 0
  })
}

export function followWheel(wheel: Element) {
  // Screen readers scroll to the row that they read. Once it is chosen, the picker itself moves it to the middle.
  wheel.addEventListener('click', () => void (wheel.parentElement!.scrollTop = 0))
  turnWithMouse(wheel)
  wheel.setAttribute('role', 'listbox')
  markRows(wheel)
  const observer = new MutationObserver(() => markRows(wheel))
  observer.observe(wheel, { subtree: true, childList: true, attributes: true, attributeFilter: ['class'] })
}

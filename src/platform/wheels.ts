/** Makes Vant's pickers usable with a keyboard and a screen reader. */

function markRows(wheel: Element) {
  for (const row of wheel.children as Iterable<Element> & HTMLCollectionOf<HTMLElement>) {
    const isChosen = row.matches('[class*="--selected"]')
    row.setAttribute('role', 'option')
    row.setAttribute('aria-selected', String(isChosen))
    row.setAttribute('aria-disabled', String(row.matches('[class*="--disabled"]')))
    row.tabIndex = isChosen ? 0 : -1
  }
}

export function followWheel(wheel: Element) {
  wheel.setAttribute('role', 'listbox')
  markRows(wheel)
  const observer = new MutationObserver(() => markRows(wheel))
  observer.observe(wheel, { subtree: true, childList: true, attributes: true, attributeFilter: ['class'] })
}

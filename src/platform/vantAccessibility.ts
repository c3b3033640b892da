import { markFieldValid, markFieldInvalid } from './fieldErrors'
import { followPopups } from './topPopup'
import { followWheel } from './wheels'

const rowLabel = (part: Element) => part.closest('.van-cell')?.querySelector('.van-field__label, .van-cell__title')?.textContent.trim()
const fieldLabel = (part: Element) => part.parentElement!.closest('[role=group][aria-label]')?.getAttribute('aria-label') ?? rowLabel(part)

const names: Record<string, string | ((part: Element) => string | undefined)> = {
  '.van-popup__close-icon': '关闭',
  '.van-image-preview__close-icon': '关闭',
  '.van-stepper__minus': '减少',
  '.van-stepper__plus': '增加',
  '.van-stepper__input': fieldLabel,
  '.van-switch': fieldLabel,
  '.van-checkbox': part => part.textContent.trim() ? undefined : fieldLabel(part),
  '.van-radio': part => part.textContent.trim() ? undefined : rowLabel(part),
  '.van-image-preview': '图片',
  '.van-rate__item': part => `${part.getAttribute('aria-posinset')}星`,
  '.van-picker-column__wrapper': part => part.closest('.van-picker')?.querySelector('.van-picker__title')?.textContent.trim() || '选项',
  '.van-field .chips': rowLabel,
  '.van-uploader__input': '上传文件',
  '.van-uploader__preview-image img': '已选的图片',
}
const partsToName = Object.keys(names).join()

function addName(part: Element) {
  const text = names[Object.keys(names).find(kind => part.matches(kind))!]
  const label = typeof text === 'string' ? text : text(part)
  if (label && !part.hasAttribute('aria-label')) part.setAttribute('aria-label', label)
}

let titleCount = 0
const idOf = (title: Element) => title.id ||= `title-${++titleCount}`

const popups = '.van-popup:is([role=dialog], [role=alertdialog])'
const popupTitles = ':is(.van-picker__title, .van-dialog__header, h1, h2, h3)'
/** The same popup can show another title later. */
function nameByTitle(title: Element) {
  const popup = title.closest(popups)!
  if (!popup.hasAttribute('aria-label') && popup.querySelector(popupTitles) === title) popup.setAttribute('aria-labelledby', idOf(title))
}

/** Vant marks the overlay behind a popup as a button, but screen readers shouldn't offer it. */
function hideFromReaders(overlay: Element) {
  overlay.removeAttribute('role')
  overlay.removeAttribute('tabindex')
}

const updateTabStop = (control: Element) => void ((control as HTMLInputElement).tabIndex = control.matches('[readonly]') ? -1 : 0)

/**
 * If a field opens a picker, screen readers would otherwise read out its label twice, and never the chosen value. The `label` element still
 * names the control.
 */
const readOutValue = (control: Element) => control.removeAttribute('aria-labelledby')

function addMonthStop(day: Element) {
  if (!day.previousElementSibling?.matches('[tabindex]')) (day as HTMLElement).tabIndex = 0
}

const rows = 'article, li, .van-swipe-cell'
/** The rows of a list often have the same buttons. So screen readers also say to which row the button belongs. */
function describeByRow(button: Element) {
  const title = button.closest(rows)!.querySelector('h1, h2, h3, strong')
  if (title && !button.contains(title)) button.setAttribute('aria-describedby', idOf(title))
}

/** Chrome leaves these elements out of a control's name. In a card that the user can press, they hold its title and its state. */
const partsOfNames = ':is([role=link], [role=button], [role=radio], button) :is(header, article:not([role]))'

const fixes: [parts: string, fix: (part: Element) => void][] = [
  [partsToName, addName],
  ['.van-overlay', hideFromReaders],
  [popups, popup => popup.setAttribute('aria-modal', 'true')],
  [`${popups} ${popupTitles}`, nameByTitle],
  ['.page, [role=dialog], [role=alertdialog]', followPopups],
  [`:is(${rows}) :is(button, [role=radio])`, describeByRow],
  [partsOfNames, part => part.setAttribute('role', 'none')],
  ['.van-picker-column__wrapper', followWheel],
  ['.van-calendar__day[tabindex]', addMonthStop],
  ['.van-field__error-message', markFieldInvalid],
  ['.van-field__control[readonly]', updateTabStop],
  ['.van-field__control[readonly]', readOutValue],
]

function applyFixes(added: Element) {
  for (const [parts, fix] of fixes) {
    if (added.matches(parts)) fix(added)
    added.querySelectorAll(parts).forEach(fix)
  }
}

const isErrorMessage = (node: Node) => node instanceof Element && node.matches('.van-field__error-message')

export function fixVantAccessibility() {
  applyFixes(document.body)
  new MutationObserver(changes => changes.forEach(({ type, target, addedNodes, removedNodes }) => {
    if (type === 'attributes') return updateTabStop(target as Element)
    const field = [...removedNodes].some(isErrorMessage) && (target as Element).closest('.van-field')
    if (field) markFieldValid(field)
    addedNodes.forEach(node => node instanceof Element && applyFixes(node))
  })).observe(document.body, { childList: true, subtree: true, attributeFilter: ['readonly'] })
}

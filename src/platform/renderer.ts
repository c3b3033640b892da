import { createRenderer, nodeOps, patchProp, type App } from 'vue'

/**
 * A browser that translates the page puts its own texts in the place of Vue's. Vue would then change texts that nobody sees any more.
 * So before Vue changes what is in an element, its own texts return there. The browser translates the new ones again.
 *
 * Chrome translates each text node only once, and its translation may come after the text has changed. So while it translates, copies take
 * the place of the texts that have changed or returned. Vue keeps its own texts, as if Chrome had put the copies there.
 *
 * Perhaps Chrome marks the page only with its first translations. Until then, nothing tells that Chrome has read the texts. So if a
 * translation takes the place of a text that has just changed, the new text returns.
 */

/** What Vue has put into the elements that others have changed since. */
const ownChildren = new WeakMap<Node, Node[]>()
/** Where Vue has put these children, though others may have taken them away. */
const ownParents = new WeakMap<Node, Node>()

let isVueAtWork = false
/** The texts that have changed or returned in this update. */
let newTexts: Node[] = []
/** Those of the last ten seconds, one list for each update. Chrome may still bring translations of what these texts said before. */
const recentTexts = new Set<Node[]>()
const observer = new MutationObserver(changes => isVueAtWork || noteChanges(changes))

function noteChanges(changes: MutationRecord[]) {
  const elements = new Map<Node, Node[]>()
  for (const { target, addedNodes, removedNodes, previousSibling } of changes.reverse()) {
    if (ownChildren.has(target)) continue
    const children = elements.get(target) ?? [...target.childNodes]
    children.splice(previousSibling ? children.indexOf(previousSibling) + 1 : 0, addedNodes.length, ...removedNodes)
    elements.set(target, children)
  }
  elements.forEach(keepChildren)
  if (recentTexts.size && isMarkedByChrome()) returnRecentTexts(changes)
}

function returnRecentTexts(changes: MutationRecord[]) {
  const texts = new Set([...recentTexts].flat())
  for (const { removedNodes } of changes) for (const node of removedNodes) if (texts.has(node)) restoreChildren(findParent(node))
}

function keepChildren(children: Node[], element: Node) {
  ownChildren.set(element, children)
  for (const node of children) ownParents.set(node, element)
}

function replaceByCopy(text: Node) {
  const parent = text.parentNode
  if (!parent) return
  if (!ownChildren.has(parent)) keepChildren([...parent.childNodes], parent)
  parent.replaceChild(text.cloneNode(), text)
}

const isMarkedByChrome = () => document.documentElement.className.includes('translated-')

function endUpdate() {
  const texts = newTexts
  newTexts = []
  if (isMarkedByChrome()) texts.forEach(replaceByCopy)
  else if (texts.length) {
    recentTexts.add(texts)
    setTimeout(() => recentTexts.delete(texts), 10_000)
  }
  observer.takeRecords()
  isVueAtWork = false
}

/** Vue makes all changes of an update without a pause, so nobody else's are among them. */
function startUpdate() {
  if (isVueAtWork) return
  isVueAtWork = true
  queueMicrotask(endUpdate)
  noteChanges(observer.takeRecords())
}

function findParent(node: Node) {
  startUpdate()
  const parent = ownParents.get(node)
  return parent && ownChildren.get(parent)?.includes(node) ? parent : node.parentNode
}

function restoreChildren(parent: Node | null) {
  startUpdate()
  const children = parent && ownChildren.get(parent)
  if (!children) return
  ownChildren.delete(parent)
  for (const node of [...parent.childNodes]) if (!children.includes(node)) parent.removeChild(node)
  children.reduceRight<Node | null>((next, node) => {
    if (node.parentNode !== parent) {
      parent.insertBefore(node, next)
      if (node instanceof Text) newTexts.push(node)
    }
    return node
  }, null)
}

export const { createApp } = createRenderer<Node, Element>({
  ...nodeOps,
  patchProp,
  parentNode: node => findParent(node) as Element | null,
  nextSibling(node) {
    const siblings = ownChildren.get(findParent(node)!)
    return siblings ? siblings[siblings.indexOf(node) + 1] ?? null : node.nextSibling
  },
  insert(child, parent, anchor) {
    restoreChildren(findParent(child))
    restoreChildren(parent)
    nodeOps.insert(child, parent, anchor)
  },
  remove(child) {
    restoreChildren(findParent(child))
    nodeOps.remove(child)
  },
  setText(node, text) {
    restoreChildren(findParent(node))
    nodeOps.setText(node, text)
    newTexts.push(node)
  },
  setElementText(element, text) {
    restoreChildren(element)
    nodeOps.setElementText(element, text)
  },
  insertStaticContent(content, parent, ...others) {
    restoreChildren(parent)
    return nodeOps.insertStaticContent!(content, parent, ...others)
  },
})

export function mountApp(app: App<Element>, element: Element) {
  element.textContent = ''
  app.mount(element)
  observer.observe(element, { childList: true, subtree: true })
}

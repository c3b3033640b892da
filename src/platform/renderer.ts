import { createRenderer, nodeOps, patchProp, type App } from 'vue'

/**
 * A browser that translates the page puts its own texts in the place of Vue's. Vue would then change texts that nobody sees any more.
 * So before Vue changes what is in an element, its own texts return there. The browser translates the new ones again.
 *
 * Chrome translates each text node only once, and its translation may come after the text has changed. So while it translates, copies take
 * the place of the texts that have changed or returned. Vue keeps its own texts, as if Chrome had put the copies there.
 */

/** What Vue has put into the elements that others have changed since. */
const ownChildren = new WeakMap<Node, Node[]>()
/** Where Vue has put these children, though others may have taken them away. */
const ownParents = new WeakMap<Node, Node>()

let isVueAtWork = false
let isTranslatedByChrome = false
const textsToCopy = new Set<Node>()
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

/** Vue makes all changes of an update without a pause, so nobody else's are among them. */
function startUpdate() {
  if (isVueAtWork) return
  noteChanges(observer.takeRecords())
  isVueAtWork = true
  isTranslatedByChrome = document.documentElement.className.includes('translated-')
  queueMicrotask(() => {
    textsToCopy.forEach(replaceByCopy)
    textsToCopy.clear()
    observer.takeRecords()
    isVueAtWork = false
  })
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
      if (isTranslatedByChrome && node instanceof Text) textsToCopy.add(node)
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
    if (isTranslatedByChrome) textsToCopy.add(node)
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

import { createRenderer, nodeOps, patchProp, type App } from 'vue'

/**
 * A browser that translates the page puts its own texts in the place of Vue's. Vue would then change texts that nobody sees any more.
 * So before Vue changes what is in an element, its own texts return there. The browser translates the new ones again.
 */

/** What Vue has put into the elements that others have changed since. */
const ownChildren = new WeakMap<Node, Node[]>()
/** Where the nodes were that others have taken away. */
const formerParents = new WeakMap<Node, Node>()

const observer: MutationObserver = new MutationObserver(changes => noteChanges(changes))

function noteChanges(changes = observer.takeRecords()) {
  if (!changes.length) return
  const elements = new Map<Node, Node[]>()
  for (const { target, addedNodes, removedNodes, previousSibling } of changes.reverse()) {
    if (ownChildren.has(target)) continue
    const children = elements.get(target) ?? [...target.childNodes]
    children.splice(previousSibling ? children.indexOf(previousSibling) + 1 : 0, addedNodes.length, ...removedNodes)
    elements.set(target, children)
    for (const node of removedNodes) formerParents.set(node, target)
  }
  for (const [element, children] of elements) ownChildren.set(element, children)
}

function findParent(node: Node) {
  noteChanges()
  const parent = formerParents.get(node)
  return parent && ownChildren.get(parent)?.includes(node) ? parent : node.parentNode
}

function restoreChildren(parent: Node | null) {
  const children = parent && ownChildren.get(parent)
  if (!children) return
  ownChildren.delete(parent)
  if (children.every(node => node.parentNode === parent)) return
  for (const node of [...parent.childNodes]) if (!children.includes(node)) parent.removeChild(node)
  children.reduceRight<Node | null>((next, node) => {
    if (node.parentNode !== parent) parent.insertBefore(node, next)
    return node
  }, null)
}

function change<Result>(parents: (Node | null)[], apply: () => Result) {
  noteChanges()
  parents.forEach(restoreChildren)
  const result = apply()
  observer.takeRecords() // Vue's own changes aren't noted.
  return result
}

export const { createApp } = createRenderer<Node, Element>({
  ...nodeOps,
  patchProp,
  parentNode: node => findParent(node) as Element | null,
  nextSibling(node) {
    const siblings = ownChildren.get(findParent(node)!)
    return siblings ? siblings[siblings.indexOf(node) + 1] ?? null : node.nextSibling
  },
  insert: (child, parent, anchor) => change([findParent(child), parent], () => nodeOps.insert(child, parent, anchor)),
  remove: child => change([findParent(child)], () => nodeOps.remove(child)),
  setText: (node, text) => change([findParent(node)], () => nodeOps.setText(node, text)),
  setElementText: (element, text) => change([element], () => nodeOps.setElementText(element, text)),
  insertStaticContent: (content, parent, ...others) =>
    change([parent], () => nodeOps.insertStaticContent!(content, parent, ...others)),
})

export function mountApp(app: App<Element>, element: Element) {
  element.textContent = ''
  app.mount(element)
  observer.observe(element, { childList: true, subtree: true })
}

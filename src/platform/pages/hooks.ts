import { hasInjectionContext, inject, onMounted, onScopeDispose, watch, type InjectionKey, type Ref } from 'vue'
import { rememberFocus } from '../focus'
import { network } from '../network'
import type { Query } from './address'
import { noteClosedByItself } from './closedByItself'
import { leftPages, topPage, type Page, type PageEvents } from './openPages'

export const pageKey: InjectionKey<Page> = Symbol('page')

export function usePage() {
  const page = inject(pageKey)
  if (!page) throw new Error('this component is not inside a page')
  return page
}

export const usePageQuery = <Fields = Query>() => usePage().query as Partial<Fields> & Fields

function on<Name extends keyof PageEvents>(name: Name) {
  return (listener: PageEvents[Name]) => onScopeDispose(usePage().events.on(name, listener))
}

/** The listener runs whenever the page appears, also the first time, and when the app comes to the foreground. */
export function onPageShow(listener: PageEvents['show']) {
  const page = usePage()
  let hasRun = false
  on('show')(() => {
    hasRun = true
    listener()
  })
  onMounted(() => {
    if (page.shown && !hasRun) listener()
  })
}

export const onPageHide = on('hide')
/** The refresh indicator stays until the listener's promise is settled. */
export const onPullDownRefresh = on('pullDownRefresh')
export const onReachBottom = on('reachBottom')
export const onPageScroll = on('scroll')
export const onTabItemTap = on('tabItemTap')
/** Returns nothing in what covers all pages, such as the map for choosing a place. */
export const findPage = () => hasInjectionContext() ? inject(pageKey, undefined) : undefined

export function useIsPageVisible() {
  const page = findPage()
  return () => !page || (page.shown && ![...page.popups].some(isOpen => isOpen()))
}

/** If the user leaves the page while `isRunning` returns true, the page goes on in the background. Returns whether they have left it. */
export function continueInBackground(isRunning: () => boolean) {
  const page = usePage()
  page.tasks.add(isRunning)
  onScopeDispose(() => page.tasks.delete(isRunning))
  return () => leftPages.includes(page)
}

export const refreshTopPage = () => void topPage()?.events.emit('outdated')
export function useFailureReport() {
  const page = findPage()
  return () => void page?.events.emit('outdated')
}

export function useRetry() {
  const page = findPage()
  return async () => void await Promise.allSettled(page?.events.emit('retry') ?? [])
}

/** While `reason` returns a text, the page shows this text and a button to try again. */
export function useErrorNotice(reason: () => string | undefined, retry: () => unknown) {
  const page = findPage()
  if (!page) return
  page.loadErrors.add(reason)
  onScopeDispose(() => page.loadErrors.delete(reason))
  onScopeDispose(page.events.on('retry', retry))
}

/**
 * The listener runs when the user returns to the page, the network is back, or an action has failed or changed the data. If a call is lost
 * again and again, it runs only where `isMissing` returns true.
 */
export function onOutdated(listener: () => unknown, isMissing = () => false) {
  const page = findPage()
  if (!page) return
  const update = () => page.isChangePending || listener()
  let wasShown = page.shown
  onScopeDispose(page.events.on('show', () => {
    if (wasShown) update()
    wasShown = true
  }))
  onScopeDispose(page.events.on('outdated', update))
  onScopeDispose(network.on('return', (_wasOutage, isPageOutdated) =>
    void (((isPageOutdated && page.shown) || isMissing()) && update())))
}

/** `listener` runs when the user presses back. If it returns true, the page stays open. */
export function onBackPress(listener: PageEvents['backPress'], isAwaited = () => false) {
  on('backPress')(listener)
  const { backHandlers } = usePage()
  backHandlers.add(isAwaited)
  onScopeDispose(() => backHandlers.delete(isAwaited))
}

export function closeOnBack(open: Readonly<Ref<boolean>>, close = (): void => void ((open as Ref<boolean>).value = false)) {
  const page = usePage()
  const { events, popups } = page
  const isOpen = () => open.value
  popups.add(isOpen)
  let removeListener = () => {}
  let restoreFocus = () => {}
  watch(open, (_now, wasOpen) => {
    removeListener()
    removeListener = isOpen() ? events.on('backPress', () => (close(), true)) : () => {}
    if (isOpen()) restoreFocus = rememberFocus()
    else restoreFocus()
    // If the user presses back just after a popup has closed by itself, the press was meant for the popup, so the page stays open.
    if (wasOpen && !isOpen() && page.shown && page === topPage()) noteClosedByItself()
  }, { immediate: true, flush: 'sync' })
  onScopeDispose(() => {
    removeListener()
    popups.delete(isOpen)
  })
}

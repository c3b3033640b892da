import { hasInjectionContext, inject, onMounted, onScopeDispose, watch, type InjectionKey, type Ref } from 'vue'
import { rememberFocus } from '../focus'
import { network } from '../network'
import { noteClosedByItself } from '../taps'
import type { Query } from './address'
import { topPage, type Page, type PageEvents } from './openPages'

export const pageKey: InjectionKey<Page> = Symbol('page')

/** Returns the page to which the component belongs. */
export function usePage() {
  const page = inject(pageKey)
  if (!page) throw new Error('this component is not inside a page')
  return page
}

export const usePageQuery = <Fields = Query>() => usePage().query as Partial<Fields> & Fields

function on<Name extends keyof PageEvents>(name: Name) {
  return (listener: PageEvents[Name]) => onScopeDispose(usePage().events.on(name, listener))
}

/** Runs each time the page shows, also the first time and when the app comes to the foreground. */
export function onPageShow(listener: PageEvents['show']) {
  const page = usePage()
  let heard = false
  on('show')(() => {
    heard = true
    listener()
  })
  // If the component was added after the page has shown, the listener runs at once.
  onMounted(() => {
    if (page.shown && !heard) listener()
  })
}

export const onPageHide = on('hide')
/** The refresh indicator stays until the listener's promise is settled. */
export const onPullDownRefresh = on('pullDownRefresh')
export const onReachBottom = on('reachBottom')
export const onPageScroll = on('scroll')
export const onTabItemTap = on('tabItemTap')
/** Returns the page to which the component belongs, if there is one. */
const findPage = () => hasInjectionContext() ? inject(pageKey, undefined) : undefined

/** Returns a function that tells whether the user sees the page, with nothing open on top of it. */
export function useIsPageVisible() {
  const page = findPage()
  return () => !page || (page.shown && ![...page.popups].some(isOpen => isOpen()))
}

/** Makes the present page load its data again. */
export const refreshTopPage = () => void topPage()?.events.emit('actionFailed')
/** Returns a function that tells the page that an action on it has failed. */
export function useFailureReport() {
  const page = findPage()
  return () => void page?.events.emit('actionFailed')
}

/** Returns a function that tries again to load the parts of the page that have failed. */
export function useRetry() {
  const page = findPage()
  return async () => void await Promise.allSettled(page?.events.emit('retry') ?? [])
}

/** While `reason` returns a text, the page shows a message that it is out of date, with this reason and a button to try again. */
export function useErrorNotice(reason: () => string | undefined, retry: () => unknown) {
  const page = findPage()
  if (!page) return
  page.loadErrors.add(reason)
  onScopeDispose(() => page.loadErrors.delete(reason))
  onScopeDispose(page.events.on('retry', retry))
}

/**
 * Runs when the page may be out of date: it shows again, an action on it has failed, or the network is back. When the network is back, it
 * also runs on a covered page if `isMissing` returns true. `useLoader`, `useRecord` and `paged-list` already do this.
 */
export function onOutdated(listener: () => unknown, isMissing = () => false) {
  const page = findPage()
  if (!page) return
  const hear = () => page.isChangePending || listener()
  let wasShown = page.shown
  onScopeDispose(page.events.on('show', () => {
    if (wasShown) hear()
    wasShown = true
  }))
  onScopeDispose(page.events.on('actionFailed', hear))
  onScopeDispose(network.on('return', () => void ((page.shown || isMissing()) && hear())))
}

/**
 * Runs when the user presses back, the latest listener first. If it returns true, the page stays and no other listener runs. On the first
 * page, the browser's own back button normally leaves the app. There the listener only gets the press while `isAwaited` returns true.
 */
export function onBackPress(listener: PageEvents['backPress'], isAwaited = () => false) {
  on('backPress')(listener)
  const { backHandlers } = usePage()
  backHandlers.add(isAwaited)
  onScopeDispose(() => backHandlers.delete(isAwaited))
}

/** Lets the back button close a popup. Of several popups, it closes the latest one first. */
export function closeOnBack(open: Readonly<Ref<boolean>>, close = (): void => void ((open as Ref<boolean>).value = false)) {
  const page = usePage()
  const { events, popups } = page
  const isOpen = () => open.value
  popups.add(isOpen)
  let forget = () => {}
  let goBack = () => {}
  watch(open, (_now, wasOpen) => {
    forget()
    forget = isOpen() ? events.on('backPress', () => (close(), true)) : () => {}
    if (isOpen()) goBack = rememberFocus()
    else goBack()
    // The user may press back just after the popup has closed by itself. Then the press was meant for the popup, unless its page has closed
    // too.
    if (wasOpen && !isOpen() && page.shown && page === topPage()) noteClosedByItself()
  }, { immediate: true, flush: 'sync' })
  onScopeDispose(() => {
    forget()
    popups.delete(isOpen)
  })
}

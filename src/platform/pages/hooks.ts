import { hasInjectionContext, inject, onMounted, onScopeDispose, watch, type InjectionKey, type Ref } from 'vue'
import { keepFocus } from '../focus'
import { network } from '../network'
import { noteClosedByItself } from '../taps'
import type { Query } from './address'
import { topPage, type Page, type PageEvents } from './openPages'

export const pageKey: InjectionKey<Page> = Symbol('page')

/** The page that this component belongs to. */
export function usePage() {
  const page = inject(pageKey)
  if (!page) throw new Error('this component is not inside a page')
  return page
}

export const usePageQuery = <Fields = Query>() => usePage().query as Partial<Fields> & Fields

function on<Name extends keyof PageEvents>(name: Name) {
  return (listener: PageEvents[Name]) => onScopeDispose(usePage().events.on(name, listener))
}

/** Runs each time the page is shown, also the first time, and when the app comes back to it. */
export function onPageShow(listener: PageEvents['show']) {
  const page = usePage()
  let heard = false
  on('show')(() => {
    heard = true
    listener()
  })
  // A part that comes later than its page has its first time when it is there.
  onMounted(() => {
    if (page.shown && !heard) listener()
  })
}

export const onPageHide = on('hide')
/** The indicator stays until the listener's promise is settled. */
export const onPullDownRefresh = on('pullDownRefresh')
export const onReachBottom = on('reachBottom')
export const onPageScroll = on('scroll')
export const onTabItemTap = on('tabItemTap')
/** The page around a component, if there is one. */
const findPage = () => hasInjectionContext() ? inject(pageKey, undefined) : undefined

/** Tells whether the user sees what is on the page, with nothing open over it. */
export function useIsSeen() {
  const page = findPage()
  return () => !page || (page.shown && ![...page.covers].some(isOpen => isOpen()))
}

/** Has the page shown load again what it shows. */
export const reportOutdated = () => void topPage()?.events.emit('actionFailed')
/** Tells the page that an action on it has failed. */
export function useFailureReport() {
  const page = findPage()
  return () => void page?.events.emit('actionFailed')
}

/** Loads again what the page shows, whatever of it has failed. */
export function useRetry() {
  const page = findPage()
  return async () => void await Promise.allSettled(page?.events.emit('retry') ?? [])
}

/** What still shows though it couldn't be brought up to date: the page says why above it, and offers another try. */
export function useTrouble(reason: () => string | undefined, retry: () => unknown) {
  const page = findPage()
  if (!page) return
  page.troubles.add(reason)
  onScopeDispose(() => page.troubles.delete(reason))
  onScopeDispose(page.events.on('retry', retry))
}

/**
 * Runs when what a page shows may no longer stand: it is shown again, an action on it has failed, or the network is back, also
 * on a covered page if something `isMissing` there. `useLoader`, `useRecord` and `paged-list` catch up by themselves.
 */
export function onOutdated(listener: () => unknown, isMissing = () => false) {
  const page = findPage()
  if (!page) return
  const hear = () => page.isUnsure || listener()
  let wasShown = page.shown
  onScopeDispose(page.events.on('show', () => {
    if (wasShown) hear()
    wasShown = true
  }))
  onScopeDispose(page.events.on('actionFailed', hear))
  onScopeDispose(network.on('return', () => void ((page.shown || isMissing()) && hear())))
}

/**
 * A listener that answers true keeps the page, and the press: what opened last is asked first. The first page is kept from
 * the browser's and the phone's own way back, which would leave the app, only while `isAwaited` says so.
 */
export function onBackPress(listener: PageEvents['backPress'], isAwaited = () => false) {
  on('backPress')(listener)
  const { backAwaited } = usePage()
  backAwaited.add(isAwaited)
  onScopeDispose(() => backAwaited.delete(isAwaited))
}

/** The way back first closes what is open on the page, the latest first, whichever of its parts came first. */
export function closeOnBack(open: Readonly<Ref<boolean>>, close = (): void => void ((open as Ref<boolean>).value = false)) {
  const page = usePage()
  const { events, covers } = page
  const isOpen = () => open.value
  covers.add(isOpen)
  let forget = () => {}
  let goBack = () => {}
  watch(open, (_now, wasOpen) => {
    forget()
    forget = isOpen() ? events.on('backPress', () => (close(), true)) : () => {}
    if (isOpen()) goBack = keepFocus()
    else goBack()
    // What goes with its page was in nobody's way on the next one.
    if (wasOpen && !isOpen() && page.shown && page === topPage()) noteClosedByItself()
  }, { immediate: true, flush: 'sync' })
  onScopeDispose(() => {
    forget()
    covers.delete(isOpen)
  })
}

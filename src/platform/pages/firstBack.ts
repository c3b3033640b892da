import { watch, type Ref } from 'vue'

interface CloseWatcher {
  onclose: (() => void) | null
  destroy: () => void
}

/**
 * Until somebody taps, Chrome's way back passes over the entries that are there for it, and leaves the app. An Android phone asks
 * such a watcher before that.
 */
export function watchFirstBack(isAwaited: Ref<boolean>, takeBack: () => unknown) {
  const { CloseWatcher } = window as { CloseWatcher?: new () => CloseWatcher }
  if (!CloseWatcher) return
  let watcher: CloseWatcher | undefined
  function open() {
    watcher = new CloseWatcher!()
    watcher.onclose = () => {
      takeBack()
      if (isAwaited.value) open()
    }
  }
  watch(isAwaited, () => {
    watcher?.destroy()
    watcher = undefined
    if (isAwaited.value && !navigator.userActivation.hasBeenActive) open()
  }, { flush: 'sync' })
}
